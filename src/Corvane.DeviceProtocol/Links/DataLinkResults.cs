namespace Corvane.DeviceProtocol;

/// <summary>Whether a packet was handed to the link.</summary>
public sealed class DataLinkSendResult : BaseResponse;

/// <summary>What was read from a link.</summary>
public sealed class DataLinkReadResult<T> : BaseResponse
{
    public T? Data { get; set; }
}
