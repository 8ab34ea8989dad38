namespace Corvane.DeviceProtocol.Tests;

/// <summary>A channel that notes what is written and carries what the test says.</summary>
internal sealed class ScriptedChannel(int mtu) : IDataLinkChannel
{
    public event EventHandler<byte[]>? DataReceived;

    public event EventHandler<string>? DeviceDisconnected;

    public int MaxBlockSize => mtu;

    public List<byte[]> Written { get; } = [];

    /// <summary>From this chunk on, writing fails.</summary>
    public int FailsAt { get; set; } = int.MaxValue;

    public Task<DataLinkSendResult> WriteAsync(byte[] chunk)
    {
        Written.Add(chunk);
        return Task.FromResult(new DataLinkSendResult { Success = Written.Count < FailsAt, ErrorCode = Written.Count < FailsAt ? 0 : 13 });
    }

    public void Notify(string bytes) => DataReceived?.Invoke(this, Convert.FromHexString(bytes));

    public void Disconnect() => DeviceDisconnected?.Invoke(this, "A1");
}
