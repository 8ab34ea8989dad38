using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The serial port of a simulated dive computer. What it says comes in pieces that mean nothing.</summary>
public sealed class SimulatedSerialLine(SimulatedDiveComputer computer) : SimulatedConnection(computer.Id, computer), ISerialLine
{
    private const int LongestPiece = 127;

    private readonly LoopbusDccp2ReceiveBuffer _written = new();
    private readonly PacketInbox _pieces = new();

    public async Task<byte[]> Read() => (await _pieces.Read(int.MaxValue).ConfigureAwait(false)).Data ?? [];

    public Task<bool> Write(byte[] bytes) => Task.FromResult(Send(_written.OnData(bytes)));

    protected override void HearPacket(byte[] packet, bool isCut)
    {
        foreach (var piece in packet[..(isCut ? packet.Length / 2 : packet.Length)].Chunk(LongestPiece)) _pieces.Add(piece);
    }

    protected override void HearEnd() => _pieces.Close();
}
