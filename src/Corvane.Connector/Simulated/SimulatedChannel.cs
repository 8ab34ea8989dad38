using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// The Bluetooth service of a simulated dive computer: it takes writes and gives notifications, both cut as its generation
/// of computers cuts them.
/// </summary>
public sealed class SimulatedChannel : IDataLinkChannel
{
    private readonly SimulatedDiveComputer _computer;
    private readonly DccpDataLinkProfile _profile;

    /// <summary>Connects the computer.</summary>
    /// <param name="mtu">The most that one write can have, with its header of three bytes.</param>
    public SimulatedChannel(SimulatedDiveComputer computer, int mtu)
    {
        (_computer, MaxBlockSize) = (computer, mtu);
        _profile = computer.ConnectionProtocol == ConnectionProtocols.DCCP2
            ? DccpDataLinkProfile.Dccp2(this, ConnectionKinds.LowEnergy)
            : DccpDataLinkProfile.Dccp1(this, ConnectionKinds.LowEnergy);
        computer.Answered += OnAnswered;
        computer.Dropped += OnDropped;
        computer.Connect();
    }

    public event EventHandler<byte[]>? DataReceived;
    public event EventHandler<string>? DeviceDisconnected;

    public int MaxBlockSize { get; }

    public Task<DataLinkSendResult> WriteAsync(byte[] chunk)
    {
        foreach (var packet in _profile.ReceiveBuffer.OnData(chunk))
        {
            if (SLIPUtil.Decode(packet) is { } frame) _computer.Receive(frame);
        }

        return Task.FromResult(new DataLinkSendResult { Success = true });
    }

    private void OnAnswered(byte[] frame)
    {
        foreach (var chunk in _profile.ChunkData(SLIPUtil.Encode(frame), MaxBlockSize)) DataReceived?.Invoke(this, chunk);
    }

    private void OnDropped()
    {
        _computer.Answered -= OnAnswered;
        _computer.Dropped -= OnDropped;
        DeviceDisconnected?.Invoke(this, _computer.Id);
    }
}
