/*
 * Implements all three result interfaces with one set of properties, so a single instance can be
 * handed to any layer.
 */
namespace Corvane.Foundation;

/// <summary>A result that every layer understands.</summary>
public sealed class ResponseAdapter : Response.IResponseDTO, IDeviceResponse, Orrery.IResponseDTO
{
    public bool Success { get; set; }

    public int ErrorCode { get; set; }

    public string? ErrorMessage { get; set; }

    public Exception? Exception { get; set; }
}
