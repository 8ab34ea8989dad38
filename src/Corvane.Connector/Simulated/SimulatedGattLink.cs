/*
 * Plays the device's side of a GATT connection. Write hands a piece to Take, which checks it and
 * passes it to a receive buffer, whose output goes on to the computer through Send. Answers come
 * back through HearPacket, which cuts them for the current Mtu and raises Notified, but only once
 * Subscribe has named the notifying characteristic. Buffer and cutter are chosen together by the
 * computer's protocol, so both directions keep to one generation's format.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// A simulated Low Energy device that is connected. A dive computer takes and gives packets in pieces, cut as its generation
/// cuts them.
/// </summary>
public sealed class SimulatedGattLink : SimulatedConnection, IGattLink
{
    private const int WriteHeader = 3;
    private const int WriteNotPermitted = 3;
    private const int WrongLength = 13;

    private readonly int _longestMtu;
    private readonly IChunkedReceiveBuffer _written;
    private readonly ChunkDataDelegate _cut;
    private bool _isHeard;

    /// <param name="computer">None when the device isn't a dive computer.</param>
    /// <param name="longestMtu">That the device agrees to.</param>
    public SimulatedGattLink(string address, SimulatedDiveComputer? computer, SimulatedServices services, int longestMtu)
        : base(address, computer)
    {
        (Services, _longestMtu) = (services, longestMtu);
        (_written, _cut) = computer?.ConnectionProtocol == ConnectionProtocols.DCCP2
            ? (new LoopbusDccp2ReceiveBuffer(), LoopbusDccp2Chunker.ChunkData)
            : ((IChunkedReceiveBuffer)new LoopbusDccp1ReceiveBuffer(), (ChunkDataDelegate)LoopbusDccp1Chunker.ChunkForMtu);
    }

    public event Action<string, byte[]>? Notified;

    public SimulatedServices Services { get; }

    public int Mtu { get; private set; } = IGattLink.SmallestMtu;

    public bool NegotiatesMtu => true;

    /// <summary>The priority that was asked for last.</summary>
    public LEPriority Priority { get; private set; }

    private string Notifying => Services.Characteristics[0].Characteristic.ToLowerInvariant();

    /// <summary>
    /// The device's limit wins over the wish: with a longest MTU of 185, a request for 517 gives
    /// 185. Math.Clamp throws if that limit is below SmallestMtu.
    /// </summary>
    public Task<int> RequestMtu(int mtu) => Task.FromResult(Mtu = Math.Clamp(mtu, IGattLink.SmallestMtu, _longestMtu));

    public Task<bool> RequestPriority(LEPriority priority)
    {
        Priority = priority;
        return Task.FromResult(true);
    }

    public Task<IReadOnlyList<BluetoothService>> DiscoverServices(CancellationToken cancellation) => Task.FromResult(Services.Describe());

    public Task<bool> Subscribe(string service, string characteristic, CancellationToken cancellation)
    {
        // While a PIN is still to be confirmed nothing can be subscribed to, so pairing has to
        // come first.
        if (Computer?.Pin is not null) return Task.FromResult(false);
        _isHeard |= characteristic.Equals(Notifying, StringComparison.OrdinalIgnoreCase);
        return Task.FromResult(true);
    }

    public Task<int> Write(string service, string characteristic, byte[] piece) => Task.FromResult(Take(characteristic, piece));

    protected override void HearPacket(byte[] packet, bool isCut)
    {
        if (!_isHeard) return;
        var pieces = _cut(packet, Mtu);
        // A cut answer loses its later pieces, and the half is rounded down: of 5 pieces 2 come,
        // of a single one none.
        foreach (var piece in pieces.Take(isCut ? pieces.Count / 2 : pieces.Count)) Notified.Raise(Notifying, piece);
    }

    private int Take(string characteristic, byte[] piece)
    {
        if (!Services.Allow(characteristic, "write", "write-without-response")) return WriteNotPermitted;
        // The header of a write counts towards the MTU: at 100, a piece may have 97 bytes.
        if (piece.Length > Mtu - WriteHeader) return WrongLength;
        // Asking RefusesPiece uses that fault up, so it comes after the checks above. A refused
        // piece doesn't get into the buffer.
        return Computer?.RefusesPiece() != true && Send(_written.OnData(piece)) ? 0 : ConnectionStatusCodes.STATUS_GATTERROR;
    }
}
