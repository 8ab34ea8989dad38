using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class BackgroundBluetoothLEScannerTests : IDiveComputerWindow, IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly PlayedBluetooth _bluetooth = new();
    private readonly DiveComputerModule _module;
    private readonly BackgroundBluetoothLEScanner _scanner;
    private readonly List<int> _errors = [];
    private bool _isThereOneToLookFor = true;

    public BackgroundBluetoothLEScannerTests()
    {
        _module = new DiveComputerModule(_bluetooth, _bluetooth, _bluetooth.DropLink);
        _scanner = new BackgroundBluetoothLEScanner(_module.Discovered, _module.Connections, this, () => _isThereOneToLookFor, response =>
        {
            if (!response.Success) _errors.Add(response.ErrorCode);
            return null;
        });
    }

    public event Action? OnPanelOpen;
    public event Action? OnAddDiveComputerCancelled;
    public event Action? OnConnectionWindowDismissed;

    public void Dispose()
    {
        Settings.Dispose();
        _loop.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void It_scans_from_one_connection_to_the_next()
    {
        OnPanelOpen!();
        OnConnectionWindowDismissed!();
        Assert.Equal("scan 5", Requests());

        _module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
        Assert.Equal("stop,connect AA", Requests());
        _bluetooth.Refuse("AA", 134);
        Assert.Equal("scan 5", Requests());

        var computer = PlayedCommunicator.Create();
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, computer);
        _module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
        Assert.Equal("stop,connect AA,scan 5", Requests());
        _ = _module.Discovered.StopScan();
        computer.HangUp();
        Assert.Equal("stop,scan 5", Requests());
        OnAddDiveComputerCancelled!();
        Assert.Equal("stop,scan 5", Requests());
    }

    [Fact]
    public void It_leaves_Bluetooth_alone_without_a_computer_to_look_for_or_with_the_older_windows()
    {
        _isThereOneToLookFor = false;
        OnPanelOpen!();
        Assert.Equal("", Requests());
        _isThereOneToLookFor = true;
        OnPanelOpen!();
        Assert.Equal("scan 5", Requests());
        Settings.BluetoothUiMode = 1;
        OnPanelOpen!();
        Assert.Equal("stop", Requests());
        Settings.BluetoothUiMode = 0;
        Assert.Equal("scan 5", Requests());
    }

    [Fact]
    public void A_refused_scan_is_told_once()
    {
        _bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = 4 };
        _scanner.StartBackgroundScan();
        Assert.Equal("scan 5,stop", Requests());
        Assert.Equal([4], _errors);
    }

    private string Requests()
    {
        _loop.PumpAll();
        var requests = string.Join(',', _bluetooth.Requests);
        _bluetooth.Requests.Clear();
        return requests;
    }
}
