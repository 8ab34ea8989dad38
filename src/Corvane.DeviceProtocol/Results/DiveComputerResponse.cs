namespace Corvane.DeviceProtocol;

/// <summary>An answer that a scripted dive computer replays.</summary>
public sealed class DiveComputerResponse<T> : BaseResponse
{
    public T? Data { get; set; }
}
