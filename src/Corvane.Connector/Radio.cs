/*
 * Passes what is wanted of devices on to a discoverer and a connector, which share one IBluetooth
 * with it. Connect keeps the links it makes in _lines, together with a task that ends after
 * Disconnected has been raised for the link. Disconnect and DisposeAsync wait for that task, so
 * they don't finish before the listeners have heard. An entry stays after its link has ended,
 * until the next connection to the same device replaces it.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Finds dive computers over Bluetooth and holds the links to them.</summary>
public sealed class Radio : IRadio
{
    private readonly IBluetooth _bluetooth;
    private readonly DiscovererAdaptor _discoverer;
    private readonly DeviceConnectorAdaptor _connector;

    /// <summary>The last connection of each device, and the task that ends when everybody knows that it has ended.</summary>
    private readonly ConcurrentDictionary<string, (IBluetoothLink Line, Task End)> _lines = new();

    public Radio(IBluetooth bluetooth) => (_bluetooth, _discoverer, _connector) = (bluetooth, new(bluetooth), new(bluetooth));

    public event Action<string>? Disconnected;

    /// <summary>
    /// Handlers go straight to the discoverer, which raises these events; none are kept here.
    /// </summary>
    public event Action<DiscoveredDevice>? Discovered { add => _discoverer.OnDeviceDiscovered += value; remove => _discoverer.OnDeviceDiscovered -= value; }
    public event Action<DiscoveredDevice>? Updated { add => _discoverer.OnDeviceUpdated += value; remove => _discoverer.OnDeviceUpdated -= value; }
    public event Action<DiscoveredDevice>? Removed { add => _discoverer.OnDeviceRemoved += value; remove => _discoverer.OnDeviceRemoved -= value; }
    public event Action? ScanFinished { add => _discoverer.OnScanFinished += value; remove => _discoverer.OnScanFinished -= value; }
    public event Action<PinCommand>? PinRequested { add => _bluetooth.PinRequested += value; remove => _bluetooth.PinRequested -= value; }
    public event Action<string>? PinSettled { add => _bluetooth.PinSettled += value; remove => _bluetooth.PinSettled -= value; }

    public RequestAvailableScanTypesResult GetScanTypes() => DiscovererAdaptor.GetAvailableScanTypes();

    public Task<ScanForDevicesResult> Scan(int kind) => _discoverer.ScanForDevicesAsync(kind);

    public Task<StopScanForDevicesResult> StopScan() => _discoverer.StopScanForDevicesAsync();

    public Task<GetBondedDevicesResult> GetBondedDevices() => _discoverer.GetBondedDevicesAsync();

    public async Task<RadioConnection> Connect(string deviceId, int kind, CancellationToken cancellation)
    {
        IDiveComputerDataLink? link = null;
        var result = await RadioException.ToResult(async () =>
        {
            if (IsConnected(deviceId)) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/already_connected");
            (var line, link) = await _connector.Connect(deviceId, kind, cancellation).ConfigureAwait(false);
            // TellEnd begins to watch the link here and isn't awaited, as it lasts as long as the
            // link. Its task is stored for Disconnect to wait on.
            _lines[deviceId] = (line, TellEnd(deviceId, line));
            return new ConnectionResult { Success = true, DeviceId = deviceId, ConnectionKind = kind, ConnectionProtocol = link.ConnectionProtocol };
        }).ConfigureAwait(false);
        // The link is still null when the connector fails or the device is already connected, so
        // the result has to be looked at first.
        return new(Explain(result), link);
    }

    public Task<QueryConnectionProtocolResult> GetProtocols(string deviceId, int kind) => _connector.GetAvailableConnectionProtocols(deviceId, kind);

    public async Task<PairingResult> Pair(string deviceId, int kind) => Explain(await RadioException.ToResult(async () =>
    {
        await _connector.Pair(deviceId).ConfigureAwait(false);
        return new PairingResult { Success = true };
    }).ConfigureAwait(false));

    public void AnswerPin(PinCommand answer) => _bluetooth.AnswerPin(answer);

    public async Task<DisconnectDeviceResult> Disconnect(string deviceId)
    {
        if (_lines.TryGetValue(deviceId, out var last))
        {
            // A link that has ended by itself isn't disconnected again, but handlers of
            // Disconnected may still be running, so End is awaited in both cases. A device without
            // an entry counts as disconnected.
            if (IsConnected(deviceId)) await last.Line.Disconnect().ConfigureAwait(false);
            await last.End.ConfigureAwait(false);
        }

        return new() { Success = true };
    }

    public async ValueTask DisposeAsync()
    {
        // The order matters: the search and the links still use _bluetooth, so it is disposed of
        // last. Entries whose link has long ended cost nothing, as their End is complete.
        await StopScan().ConfigureAwait(false);
        await Task.WhenAll(_lines.Keys.Select(Disconnect)).ConfigureAwait(false);
        await _bluetooth.DisposeAsync().ConfigureAwait(false);
    }

    /// <summary>Replaces codes for which the application has words of its own, as the result's sentence helps a diver more.</summary>
    private static T Explain<T>(T result)
        where T : BaseResponse
    {
        // Changes the given result in place and returns the same object; results with other codes
        // pass through untouched.
        if (result.ErrorCode is ConnectionStatusCodes.STATUS_GATTERROR or ConnectionStatusCodes.STATUS_PAIRING_CANCELLED) result.ErrorCode = LinkStatusCode.CONNECT_ERROR;
        return result;
    }

    /// <summary>
    /// An entry alone doesn't mean a connection, since entries outlive their links. The link's
    /// Ended task decides, so a device can be connected again once its last link has ended.
    /// </summary>
    private bool IsConnected(string deviceId) => _lines.TryGetValue(deviceId, out var last) && !last.Line.Ended.IsCompleted;

    private async Task TellEnd(string deviceId, IBluetoothLink line)
    {
        // Completes for links that drop by themselves as well as for those that Disconnect closes,
        // so both raise the same event.
        await line.Ended.ConfigureAwait(false);
        Disconnected.Raise(deviceId);
    }
}
