/*
 * Checks when the background scanner starts, stops and retries its Bluetooth search. The test
 * class plays the window itself: it raises the window's events, and the scanner answers with
 * requests that the played Bluetooth records. Requests() pumps the loop, then returns and clears
 * that record, so an assertion sees just what happened since the one before it. The retry test
 * moves the loop's clock by hand, one second at a time, which makes the expected times exact.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class BackgroundBluetoothLEScannerTests : IDiveComputerWindow, IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly BackgroundBluetoothLEScanner _scanner;
    private readonly List<int> _errors = [];
    /// <summary>
    /// Read through a lambda whenever the scanner asks, so a test can change it after construction.
    /// </summary>
    private bool _isThereOneToLookFor = true;

    public BackgroundBluetoothLEScannerTests()
    {
        _scanner = new BackgroundBluetoothLEScanner(_diver.Module.Discovered, _diver.Module.Connections, this, () => _isThereOneToLookFor, result =>
        {
            if (!result.Success) _errors.Add(result.ErrorCode);
        });
    }

    public event Action? OnPanelOpen;
    public event Action? OnAddDiveComputerCancelled;
    public event Action? OnConnectionWindowDismissed;

    public void Dispose()
    {
        Settings.Dispose();
        _diver.Dispose();
    }

    [Fact]
    public void It_scans_from_one_connection_to_the_next()
    {
        OnPanelOpen!();
        OnConnectionWindowDismissed!();
        Assert.Equal("scan 5", Requests());

        _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
        Assert.Equal("stop,connect AA", Requests());
        _diver.Bluetooth.Refuse("AA", 134);
        Assert.Equal("scan 5", Requests());

        var computer = PlayedCommunicator.Create();
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, computer);
        _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
        _diver.Loop.PumpUntil(() => _diver.Module.Connections.IsADeviceConnected);
        Assert.Equal("stop,connect AA,scan 5", Requests());
        // The stop in the next record comes from this call, the scan from the hang-up: losing the
        // connection starts a search even though the last one was stopped.
        _ = _diver.Module.Discovered.StopScan();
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

    /// <summary>Bluetooth was switched off, or its service ends. The diver may do something about it, or leave.</summary>
    [Fact]
    public void A_search_that_is_refused_or_breaks_off_is_tried_ever_less_often()
    {
        _diver.Bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = 4 };
        _scanner.StartBackgroundScan();
        Assert.Equal("scan 5,stop", Requests());
        // The waits double from 1 second up to a limit of 30: 1, 2, 4, 8, 16, 30 and 30 add up to
        // these times. With the first try at second 0 that makes eight errors.
        Assert.Equal([1, 3, 7, 15, 31, 61, 91], SearchesFor(seconds: 100));
        Assert.Equal(8, _errors.Count);

        _diver.Bluetooth.Scan = () => new ScanForDevicesResult { Success = true };
        // The last try was at second 91 of 100 and the wait is 30, so the next is due at 121,
        // which is second 21 of this run.
        Assert.Equal([21], SearchesFor(seconds: 40));
        _diver.Bluetooth.FinishScan();
        // The scan had run for 19 seconds, which leaves the wait at 30. The next one runs for 10 +
        // 30 seconds before it ends, and then the wait is back at 1.
        Assert.Equal([30], SearchesFor(seconds: 40));
        _diver.Loop.Advance(TimeSpan.FromSeconds(30));
        _diver.Bluetooth.FinishScan();
        Assert.Equal([1], SearchesFor(seconds: 40));

        _isThereOneToLookFor = false;
        _diver.Bluetooth.FinishScan();
        Assert.Empty(SearchesFor(seconds: 40));
    }

    /// <summary>The seconds at which a search begins.</summary>
    private List<int> SearchesFor(int seconds)
    {
        List<int> times = [];
        for (var second = 1; second <= seconds; second++)
        {
            _diver.Loop.Advance(TimeSpan.FromSeconds(1));
            // A refused scan reads "scan 5,stop", so only the beginning is compared.
            if (Requests().StartsWith("scan 5", StringComparison.Ordinal)) times.Add(second);
        }

        return times;
    }

    private string Requests()
    {
        _diver.Loop.PumpAll();
        var requests = string.Join(',', _diver.Bluetooth.Requests);
        _diver.Bluetooth.Requests.Clear();
        return requests;
    }
}
