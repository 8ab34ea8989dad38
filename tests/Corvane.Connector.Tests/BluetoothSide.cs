/*
 * Opens a Bluetooth layer by name, either the simulated one or BlueZBluetooth on a private bus
 * with a played BlueZ, both with the same kind of simulated computers behind them. Open is the way
 * in, because the constructor only builds the played BlueZ and Open starts it. DisposeAsync ends
 * the layer before the things it talks to.
 */
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>One side of the Bluetooth layer, with the samples' dive computers in reach.</summary>
internal sealed class BluetoothSide : IAsyncDisposable
{
    public const string Simulated = "simulated";

    private readonly PrivateBus? _bus;
    private readonly PlayedBlueZ? _blueZ;

    private BluetoothSide(string name)
    {
        Computers = new(Folder.Path);
        // Any name but Simulated gives BlueZ. The bus is assigned inside this expression, and the
        // next line chooses by it.
        if (name != Simulated) _blueZ = new((_bus = new()).Address, Computers) { Pace = PlayedPace.Quick };
        Bluetooth = _bus is null ? new SimulatedBluetooth(Computers) : new BlueZBluetooth(_bus.Address);
        Connector = new(Bluetooth);
    }

    public static IEnumerable<string> Names => OperatingSystem.IsLinux() ? [Simulated, "BlueZ"] : [Simulated];

    public SimulatedFolder Folder { get; } = SimulatedFolder.OfSamples();

    public SimulatedComputers Computers { get; }

    public IBluetooth Bluetooth { get; }

    public DeviceConnectorAdaptor Connector { get; }

    public static async Task<BluetoothSide> Open(string name)
    {
        var side = new BluetoothSide(name);
        if (side._blueZ is not null) await side._blueZ.Start();
        return side;
    }

    public SimulatedDiveComputer Find(uint serialNumber) => Computers.All.Single(computer => computer.SerialNumber == serialNumber);

    public async ValueTask DisposeAsync()
    {
        await Bluetooth.DisposeAsync();
        if (_blueZ is not null) await _blueZ.DisposeAsync();
        _bus?.Dispose();
        Folder.Dispose();
    }
}
