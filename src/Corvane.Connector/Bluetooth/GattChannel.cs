using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A connected Low Energy dive computer: one characteristic notifies, and one is written to.</summary>
internal abstract class GattChannel : IDataLinkChannel
{
    /// <summary>No value is longer than 512 bytes, whatever the link can carry.</summary>
    private const int LargestMtu = 515;

    private static readonly TimeSpan TimeToNegotiate = TimeSpan.FromSeconds(10);

    private readonly DiveComputerService _taking;

    protected GattChannel(IGattLink link, DiveComputerService speaking, DiveComputerService taking)
    {
        (Link, _taking) = (link, taking);
        link.Notified += (characteristic, value) =>
        {
            if (characteristic.Equals(speaking.Notifies, StringComparison.OrdinalIgnoreCase)) DataReceived.Raise(this, value);
        };
        _ = TellEnd();
    }

    public event EventHandler<byte[]>? DataReceived;
    public event EventHandler<string>? DeviceDisconnected;

    public int MaxBlockSize => Math.Min(LargestMtu, Link.Mtu);

    protected IGattLink Link { get; }

    /// <summary>The MTU that its generation asks for.</summary>
    protected abstract int DesiredMtu { get; }

    /// <summary>Asks for an MTU where the system hasn't done so. Fails when it doesn't come about.</summary>
    public async Task Initialize(CancellationToken cancellation)
    {
        if (!Link.NegotiatesMtu) return;
        try
        {
            if (IsEnough(await Link.RequestMtu(DesiredMtu).WaitAsync(TimeToNegotiate, MachinePorts.Clock, cancellation).ConfigureAwait(false))) return;
        }
        catch (TimeoutException)
        {
            // The device keeps the smallest.
        }

        LogManager.Trace("Could not finish connecting. MTU did not change.", LogManager.LOGLEVEL.WARNING);
        throw new RadioException(LinkStatusCode.MTU_CHANGE_ERROR, "dc_bt/unable_to_connect_error");
    }

    public abstract Task<DataLinkSendResult> WriteAsync(byte[] chunk);

    protected static DataLinkSendResult Fail(int code, string trace)
    {
        LogManager.Trace(trace, LogManager.LOGLEVEL.WARNING);
        return new() { ErrorCode = code, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_interrupted") };
    }

    protected abstract bool IsEnough(int mtu);

    protected Task<int> Write(byte[] chunk) => Link.Write(_taking.UUID, _taking.Takes, chunk);

    private async Task TellEnd()
    {
        await Link.Ended.ConfigureAwait(false);
        DeviceDisconnected.Raise(this, Link.Address);
    }
}
