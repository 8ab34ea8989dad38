using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A dive computer connected over Bluetooth.</summary>
internal sealed class DiveComputerLink : IRadioLink
{
    private readonly BlueZDevice _device;
    private readonly BlueZChannel _channel;
    private readonly DCCPDataLink _link;
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);

    private DiveComputerLink(BlueZDevice device, BlueZChannel channel, bool isDccp2)
    {
        (_device, _channel) = (device, channel);
        _link = new(isDccp2 ? DccpDataLinkProfile.Dccp2(channel, ConnectionKinds.LowEnergy) : DccpDataLinkProfile.Dccp1(channel, ConnectionKinds.LowEnergy));
        _link.OnBlockReady += (_, _) => PacketArrived.Raise();
        _link.OnDeviceDisconnected += (_, _) => _ended.SetResult();
    }

    public event Action? PacketArrived;

    /// <summary>One of <see cref="ConnectionProtocols"/>.</summary>
    public int ConnectionProtocol => _link.ConnectionProtocol;

    /// <summary>Ends with the link.</summary>
    public Task Ended => _ended.Task;

    /// <summary>Begins to speak with a connected device, which some dive computers allow only when they are paired.</summary>
    public static async Task<DiveComputerLink> Open(BlueZDevice device, CancellationToken cancellation)
    {
        var service = DiveComputerService.All.FirstOrDefault(service => service.IsAmong(device.Services))
            ?? throw new RadioException(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, "dc_bt/no_dive_computer");
        var taking = service == DiveComputerService.Aobt && DiveComputerService.Dccp1.IsAmong(device.Services) ? DiveComputerService.Dccp1 : service;
        var channel = device.OpenChannel((service.UUID, service.Notifies), (taking.UUID, taking.Takes))
            ?? throw new RadioException(LinkStatusCode.CONNECT_ERROR_NO_CHARACTERISTIC, "dc_bt/unable_to_connect_error");
        var link = new DiveComputerLink(device, channel, service == DiveComputerService.Dccp2);
        if (!await channel.Subscribe(cancellation).ConfigureAwait(false))
        {
            await device.Pair(cancellation).ConfigureAwait(false);
            if (!await channel.Subscribe(cancellation).ConfigureAwait(false)) throw new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/pairing_lost");
        }

        return device.IsConnected ? link : throw new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error");
    }

    public async Task Disconnect()
    {
        await _device.Disconnect().ConfigureAwait(false);
        _channel.End();
    }

    public Task<DataLinkSendResult> Send(byte[] packet) => _link.SendAsync(packet);

    public Task<DataLinkReadResult<byte[]>> Read(int timeout, CancellationToken cancellation) => _link.ReadFrameAsync(timeout, cancellation);
}
