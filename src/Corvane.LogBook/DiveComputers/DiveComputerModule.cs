using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Everything about dive computers that lives as long as the application, made in the order in which one needs the other.</summary>
/// <remarks>Nothing is started before the first search or connection.</remarks>
public sealed class DiveComputerModule : IAsyncDisposable
{
    private static readonly TimeSpan TimeForFarewells = TimeSpan.FromSeconds(2);

    public DiveComputerModule(IDeviceConnector connector, IDeviceDiscoverer discoverer, Action<string> dropLink)
    {
        Discovered = new BluetoothPersistentDeviceDiscover(discoverer);
        Connections = new DeviceConnectionController(connector, dropLink);
        Search = new DiveComputerSearch(Discovered, Connections);
    }

    public BluetoothPersistentDeviceDiscover Discovered { get; }

    public DeviceConnectionController Connections { get; }

    public DiveComputerSearch Search { get; }

    /// <summary>Dive computers are told when the application goes, so that they don't keep the line for it.</summary>
    public async ValueTask DisposeAsync()
    {
        if (Discovered.IsScanning) _ = Discovered.StopScan();
        Connections.CancelConnection();
        await Task.WhenAny(Connections.DisconnectAllKnownDevicesAsync(), Task.Delay(TimeForFarewells, MachinePorts.Clock));
        Connections.Dispose();
    }
}
