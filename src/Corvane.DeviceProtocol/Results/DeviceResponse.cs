namespace Corvane.DeviceProtocol;

/// <summary>What a command gave back.</summary>
public sealed class DeviceResponse<T> : BaseResponse
{
    public T? Data { get; set; }

    /// <summary>Of a transfer: how many of the bytes came from the dive computer. Those behind them are zeros.</summary>
    public int ReceivedLength { get; set; }

    /// <summary>Of a log: it came compressed, as it was asked for.</summary>
    public bool IsCompressed { get; set; }
}
