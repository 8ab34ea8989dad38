/*
 * Plays the radio and the link for the tests of the conversation. Most requests are noted in Asked
 * and succeed at once, while events are raised on the calling thread, before the result is
 * returned. A test changes what connecting does by setting Connecting, and raises events of its
 * own with Find and Drop. The link hands each packet it is sent back in reverse, so a read has
 * something to find.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector.Tests;

/// <summary>A radio that does what the test wants it to do, and notes what it was asked.</summary>
internal sealed class ScriptedRadio : IRadio
{
    public event Action<DiscoveredDevice>? Discovered;
    public event Action<DiscoveredDevice>? Updated;
    public event Action<DiscoveredDevice>? Removed;
    public event Action? ScanFinished;
    public event Action<string>? Disconnected;
    public event Action<PinCommand>? PinRequested;
    public event Action<string>? PinSettled;

    public ConcurrentQueue<string> Asked { get; } = new();

    public Func<CancellationToken, Task<RadioConnection>> Connecting { get; set; } = _ => Task.FromResult(new RadioConnection(new() { Success = true }, new ScriptedRadioLink()));

    public RequestAvailableScanTypesResult GetScanTypes() => new() { Success = true, AvailableScanTypes = [2] };

    public Task<ScanForDevicesResult> Scan(int kind)
    {
        // The name has a line break and a letter beyond ASCII. Unless the break is escaped, it
        // would split the event into two lines and shift the ones that follow.
        var device = new DiscoveredDevice { Id = "A1", Name = "Zoë\n" };
        Discovered?.Invoke(device);
        Updated?.Invoke(device);
        Removed?.Invoke(device);
        ScanFinished?.Invoke();
        return Note<ScanForDevicesResult>($"scan {kind}");
    }

    /// <summary>
    /// Throws straight away instead of returning a failed task, and leaves no note. The
    /// conversation must turn this into an answer too.
    /// </summary>
    public Task<StopScanForDevicesResult> StopScan() => throw new InvalidOperationException("The radio is broken.");

    public Task<GetBondedDevicesResult> GetBondedDevices() => Note<GetBondedDevicesResult>("bonded");

    public Task<RadioConnection> Connect(string deviceId, int kind, CancellationToken cancellation)
    {
        // Noted before Connecting runs, so an attempt that fails or is cancelled is on record as
        // well.
        Asked.Enqueue($"connect {deviceId} {kind}");
        return Connecting(cancellation);
    }

    public Task<QueryConnectionProtocolResult> GetProtocols(string deviceId, int kind) => Note<QueryConnectionProtocolResult>($"protocols {deviceId} {kind}");

    public Task<PairingResult> Pair(string deviceId, int kind)
    {
        // The question and its end are both raised before the result, which fixes the order in
        // which the application hears the three lines.
        PinRequested?.Invoke(new() { DeviceID = deviceId, PairingKind = PinCommand.ConfirmPinMatch, Pin = "0427" });
        PinSettled?.Invoke(deviceId);
        return Note<PairingResult>($"pair {deviceId} {kind}");
    }

    /// <summary>
    /// Values that are null leave only their blanks, as in "pin A1  " for a refusal.
    /// </summary>
    public void AnswerPin(PinCommand answer) => Asked.Enqueue($"pin {answer.DeviceID} {answer.PairingKind} {answer.Pin}");

    public Task<DisconnectDeviceResult> Disconnect(string deviceId) => Note<DisconnectDeviceResult>("disconnect " + deviceId);

    public void Find(string deviceId) => Discovered?.Invoke(new() { Id = deviceId });

    public void Drop(string deviceId) => Disconnected?.Invoke(deviceId);

    public ValueTask DisposeAsync()
    {
        Asked.Enqueue("off");
        return ValueTask.CompletedTask;
    }

    private Task<T> Note<T>(string what)
        where T : BaseResponse, new()
    {
        Asked.Enqueue(what);
        return Task.FromResult(new T { Success = true });
    }
}

/// <summary>A link whose packets the test puts in.</summary>
internal sealed class ScriptedRadioLink : IDiveComputerDataLink
{
    private readonly PacketInbox _inbox = new();

    public event EventHandler? OnBlockReady;

    /// <summary>
    /// Subscribers are ignored: this link does not tell of its end. A test uses the radio's Drop
    /// for that.
    /// </summary>
    event EventHandler<string>? IDeviceDataLink.OnDeviceDisconnected { add { } remove { } }

    public int ConnectionProtocol => ConnectionProtocols.DCCP1;

    public Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        // The packet is put in before the event is raised, so whoever reads on hearing the event
        // finds it there.
        _inbox.Add([.. packet.Reverse()]);
        OnBlockReady?.Invoke(this, EventArgs.Empty);
        return Task.FromResult(new DataLinkSendResult { Success = true });
    }

    /// <summary>
    /// Only the overload that can be cancelled works; a caller that cannot give up its read fails
    /// here.
    /// </summary>
    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => throw new NotSupportedException();

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout, CancellationToken cancellation) => _inbox.Read(timeout, cancellation);

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => throw new NotSupportedException();
}
