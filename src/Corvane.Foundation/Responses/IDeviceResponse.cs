namespace Corvane.Foundation;

/// <summary>How an operation on a dive computer ended.</summary>
public interface IDeviceResponse
{
    bool Success { get; set; }

    int ErrorCode { get; set; }

    string? ErrorMessage { get; set; }

    Exception? Exception { get; set; }
}
