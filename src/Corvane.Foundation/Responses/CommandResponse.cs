namespace Corvane.Foundation.Response;

/// <summary>How a command of a <see cref="CommandQueue"/> ended.</summary>
public sealed class CommandResponse : IResponseDTO
{
    public bool Success { get; set; } = true;

    public uint Code { get; set; }

    public string? ErrorMessage { get; set; }

    public int ErrorCode { get; set; }

    public Exception? Exception { get; set; }
}
