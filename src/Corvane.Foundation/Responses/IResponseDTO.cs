namespace Corvane.Foundation.Response
{
    /// <summary>How an operation ended, in the form that all layers can be translated to.</summary>
    public interface IResponseDTO
    {
        bool Success { get; set; }

        int ErrorCode { get; set; }

        string? ErrorMessage { get; set; }

        Exception? Exception { get; set; }
    }
}

namespace Corvane.Foundation.Orrery
{
    /// <summary>How an operation of the sync framework ended.</summary>
    public interface IResponseDTO
    {
        bool Success { get; }

        int ErrorCode { get; }

        string? ErrorMessage { get; }
    }
}
