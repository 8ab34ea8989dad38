using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// A dive computer that answers from a folder of log files, which it reads at each connection. It takes and gives link
/// frames whose SLIP framing is undone; links, channels and radios put it behind their wires.
/// </summary>
public sealed class SimulatedDiveComputer
{
    // A frame of the first generation has one byte for its length.
    private const int FirstGenerationBlock = 252;
    private const int SecondGenerationBlock = 1_022;

    private readonly string _model;
    private readonly SimulatedFaultsFile _faultsFile;
    private readonly DiagnosticServices _services;
    private readonly Lock _lock = new();

    private SimulatedFaults _faults = new();
    private int _blocks;
    private int _replies;
    private int _connections;

    /// <param name="model">The model's name, as log files have it.</param>
    internal SimulatedDiveComputer(string folder, uint serialNumber, string model)
    {
        (SerialNumber, _model) = (serialNumber, model);
        _faultsFile = new(folder, serialNumber);
        _services = new(folder, serialNumber, model, Name, ConnectionProtocol == ConnectionProtocols.DCCP2 ? SecondGenerationBlock : FirstGenerationBlock);
    }

    /// <summary>An answer, and whether the link drops before the second half of it has come.</summary>
    public event Action<byte[], bool>? Answered;

    /// <summary>The dive computer has ended the link by itself.</summary>
    public event Action? Dropped;

    public uint SerialNumber { get; }

    /// <summary>Its Bluetooth address.</summary>
    public string Id => Faults.Id ?? $"C8:0E:{SerialNumber >> 24:X2}:{SerialNumber >> 16 & 0xFF:X2}:{SerialNumber >> 8 & 0xFF:X2}:{SerialNumber & 0xFF:X2}";

    /// <summary>What it calls itself. Both Lorrins use one name.</summary>
    public string Name => _model == DiveComputersConstId.LorrinTx ? DiveComputersConstId.Lorrin : _model;

    /// <summary>1 for DCCP1, 2 for DCCP2.</summary>
    public int ConnectionProtocol => Name == DiveComputersConstId.Lorrin ? ConnectionProtocols.DCCP2 : ConnectionProtocols.DCCP1;

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionKind => Name switch
    {
        DiveComputersConstId.Brennic or DiveComputersConstId.Quillet => ConnectionKinds.Classic,
        DiveComputersConstId.Quillet2 or DiveComputersConstId.Varrow => ConnectionKinds.DualMode,
        _ => ConnectionKinds.LowEnergy,
    };

    /// <summary>Only the second generation has some. Its first two bytes are the number for makers without one.</summary>
    public byte[]? ManufacturerData => ConnectionProtocol == ConnectionProtocols.DCCP2 ? [0xFF, 0xFF, 0x02] : null;

    /// <summary>In dBm.</summary>
    public int SignalStrength => LiveSignal.Of(-48 - (int)(SerialNumber % 31));

    public bool IsConnected { get; private set; }

    public bool IsPaired { get; private set; }

    /// <summary>What the diver has to confirm before the first connection; none when it wants no pairing.</summary>
    public string? Pin => IsPaired ? null : Faults.Pin;

    /// <summary>The PIN is to be compared, not typed.</summary>
    public bool ComparesPin => Faults.ComparesPin;

    private SimulatedFaults Faults
    {
        get
        {
            lock (_lock)
            {
                if (_faultsFile.ReadIfNew() is not { } faults) return _faults;
                IsPaired = false;
                return _faults = faults;
            }
        }
    }

    /// <summary>Whether this attempt to connect it fails.</summary>
    public bool RefusesConnection()
    {
        var refuses = Faults.RefusesConnection;
        _faults.RefusesConnection = false;
        return refuses;
    }

    /// <summary>Whether it doesn't take what is being written.</summary>
    public bool RefusesPiece()
    {
        var refuses = Faults.RefusesPiece;
        _faults.RefusesPiece = false;
        return refuses;
    }

    /// <summary>It wants to be paired before the next connection.</summary>
    /// <param name="compares">The PIN is to be compared, not typed.</param>
    public void DemandPin(string pin, bool compares)
    {
        (Faults.Pin, Faults.ComparesPin) = (pin, compares);
        IsPaired = false;
    }

    /// <summary>The diver has confirmed its PIN.</summary>
    public void Pair() => IsPaired = true;

    public void Connect()
    {
        lock (_lock)
        {
            _services.Begin(Faults);
            (_blocks, _replies) = (0, 0);
            _connections++;
            IsConnected = true;
        }
    }

    /// <summary>The other side ends the link.</summary>
    public void Disconnect()
    {
        lock (_lock)
        {
            IsConnected = false;
            _faults.IsSilent = false;
        }
    }

    /// <param name="frame">A link frame.</param>
    public void Receive(byte[] frame)
    {
        byte[]? answer = null;
        int delay, connection;
        bool breaks, ends;
        lock (_lock)
        {
            if (!IsConnected || ConnectionProtocols.ParseMessage(ConnectionProtocol, frame) is not { Data: [var service, ..] } message) return;
            breaks = service == DiagnosticServices.TransferData && _blocks++ == _faults.DropsAfterBlocks && _faults.DropsAfterBlocks > 0;
            if (breaks) _faults.DropsAfterBlocks = 0;
            (answer, ends) = (_services.Answer(message.Data), breaks || _services.IsDone);
            if (_faults.IsSilent) answer = null;
            if (++_replies == _faults.LostReply) (answer, _faults.LostReply) = (null, 0);
            (delay, connection) = (answer is null ? 0 : TakeLateReply() + (message.Data[0] == DiagnosticServices.TransferData ? _faults.BlockPace : 0), _connections);
        }

        if (answer is not null)
        {
            answer = ConnectionProtocol == ConnectionProtocols.DCCP2
                ? new LoopbusLinkMessageDCCP2(frame[1], frame[0], 0, answer).DataGram
                : new LoopbusLinkMessageDCCP1(frame[1], frame[0], 0, answer).DataGram;
            if (delay > 0 && !breaks) _ = AnswerLater(answer, delay, connection);
            else Answered.Raise(answer, breaks);
        }

        if (!ends) return;
        Disconnect();
        Dropped.Raise();
    }

    private int TakeLateReply()
    {
        var delay = _faults.LateReply;
        _faults.LateReply = 0;
        return delay;
    }

    private async Task AnswerLater(byte[] answer, int delay, int connection)
    {
        await Task.Delay(TimeSpan.FromMilliseconds(delay), MachinePorts.Clock).ConfigureAwait(false);
        if (IsConnected && connection == _connections) Answered.Raise(answer, false);
    }
}
