using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A dive computer connected over Bluetooth, of whatever kind.</summary>
internal sealed class DiveComputerLink : IRadioLink
{
    private readonly DCCPDataLink _link;
    private readonly Func<Task> _disconnect;
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <param name="profile">The channel, and how packets travel on it.</param>
    /// <param name="disconnect">On which the channel reports its end.</param>
    public DiveComputerLink(DccpDataLinkProfile profile, Func<Task> disconnect)
    {
        (_link, _disconnect) = (new(profile), disconnect);
        _link.OnBlockReady += (_, _) => PacketArrived.Raise();
        _link.OnDeviceDisconnected += (_, _) => _ended.SetResult();
    }

    public event Action? PacketArrived;

    /// <summary>One of <see cref="ConnectionProtocols"/>.</summary>
    public int ConnectionProtocol => _link.ConnectionProtocol;

    /// <summary>Ends with the link, whoever ends it.</summary>
    public Task Ended => _ended.Task;

    public Task Disconnect() => _disconnect();

    public Task<DataLinkSendResult> Send(byte[] packet) => _link.SendAsync(packet);

    public Task<DataLinkReadResult<byte[]>> Read(int timeout, CancellationToken cancellation) => _link.ReadFrameAsync(timeout, cancellation);
}
