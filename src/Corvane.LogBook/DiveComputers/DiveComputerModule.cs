using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Everything about dive computers that lives as long as the application, made in the order in which one needs the other.</summary>
/// <remarks>Nothing is started before the first search or connection.</remarks>
public sealed class DiveComputerModule : IAsyncDisposable
{
    private BTDesktopDaemon? _btDesktopDaemon;

    internal DiveComputerModule(IDeviceConnector connector, IDeviceDiscoverer discoverer, Action<string> dropLink)
    {
        Discovered = new BluetoothPersistentDeviceDiscover(discoverer);
        Connections = new DeviceConnectionController(connector, dropLink);
        Search = new DiveComputerSearch(Discovered, Connections);
    }

    public DeviceConnectionController Connections { get; }

    public DiveComputerSearch Search { get; }

    internal BluetoothPersistentDeviceDiscover Discovered { get; }

    /// <summary>Through the connector program, which starts with the first search or connection.</summary>
    public static DiveComputerModule Initialize()
    {
        var daemon = new BTDesktopDaemon(message => LogManager.Trace("DaemonError: " + message, LogManager.LOGLEVEL.ERROR));
        var module = new DiveComputerModule(
            ConnectorFactory.GetDeviceConnector(daemon, requestMock: false, _ => { }),
            DiscovererFactory.GetDeviceDiscoverer(daemon, requestMock: false, _ => { }),
            daemon.DropLink)
        {
            _btDesktopDaemon = daemon,
        };
        var pins = new PairingPins(module.Connections, answer => daemon.SendCommand(answer));
        daemon.PairingPinRequested += (_, request) => _ = pins.PinCommandRequest(request);
        return module;
    }

    /// <summary>Dive computers are told when the application goes: some would keep the line for it. They get two seconds, the connector one more.</summary>
    public async ValueTask DisposeAsync()
    {
        if (Discovered.IsScanning) _ = Discovered.StopScan();
        Connections.CancelConnection();
        await Connections.DisconnectAllKnownDevicesAsync();
        Connections.Dispose();
        if (_btDesktopDaemon is not null) await _btDesktopDaemon.DisposeAsync();
    }
}
