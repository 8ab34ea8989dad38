using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The Bluetooth service of a simulated dive computer: it takes writes and gives notifications, cut as its generation cuts them.</summary>
/// <param name="mtu">The most that one write can have, with its header of three bytes.</param>
public sealed class SimulatedChannel(SimulatedDiveComputer computer, int mtu) : SimulatedConnection(computer), IDataLinkChannel
{
    private DccpDataLinkProfile? _profile;

    public event EventHandler<byte[]>? DataReceived;
    public event EventHandler<string>? DeviceDisconnected;

    public int MaxBlockSize => mtu;

    /// <summary>Both sides cut and join alike.</summary>
    private DccpDataLinkProfile Profile => _profile ??= Computer.ConnectionProtocol == ConnectionProtocols.DCCP2
        ? DccpDataLinkProfile.Dccp2(this, ConnectionKinds.LowEnergy)
        : DccpDataLinkProfile.Dccp1(this, ConnectionKinds.LowEnergy);

    public Task<DataLinkSendResult> WriteAsync(byte[] chunk) => Task.FromResult(Send(Profile.ReceiveBuffer.OnData(chunk)));

    protected override void HearPacket(byte[] packet)
    {
        foreach (var chunk in Profile.ChunkData(packet, mtu)) DataReceived.Raise(this, chunk);
    }

    protected override void HearEnd() => DeviceDisconnected.Raise(this, Computer.Id);
}
