namespace Corvane.DeviceProtocol;

/// <summary>How an operation on a dive computer or its link ended; a new one stands for a failure without a reason.</summary>
public class BaseResponse : IDeviceResponse
{
    public bool Success { get; set; }
    public int ErrorCode { get; set; }
    public string? ErrorMessage { get; set; }
    public Exception? Exception { get; set; }
}
