namespace Corvane.DeviceProtocol;

/// <summary>What a command gave back.</summary>
public sealed class DeviceResponse<T> : BaseResponse
{
    public T? Data { get; set; }
}
