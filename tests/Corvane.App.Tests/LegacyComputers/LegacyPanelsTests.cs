/*
 * Drives the older Bluetooth mode through a real window, from opening the page to the end of the
 * connection. The constructor wires one CommandManager to two connectors: a PCConnector that
 * starts played programs for the desktop layout, and a MobileConnector over the daemon for the
 * phone layout, fed from a simulated folder. Tests choose the layout with _isPhone, act by
 * keyboard, and wait for _isKnown or for the manager to disconnect. The mode, the environment
 * variable and the closing flag are shared by the whole process, so Dispose puts them back.
 */
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Corvane.App.DiveComputers;
using Corvane.App.LegacyComputers;
using Corvane.App.Tests.DiveComputers;
using Corvane.DeviceProtocol;
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;

namespace Corvane.App.Tests.LegacyComputers;

/// <summary>The Bluetooth mode for older dive computers, as the diver has it in the window.</summary>
public sealed class LegacyPanelsTests : IDisposable
{
    private const string Simulate = "CORVANE_SIMULATE";

    private readonly DiverAtWindow _diver = new();

    /// <summary>Nobody is in reach, but there is Bluetooth.</summary>
    private readonly SimulatedFolder _folder = new();
    /// <summary>
    /// Gets one entry for each start by the PCConnector, so the first connection of a test is at
    /// index 0.
    /// </summary>
    private readonly List<PlayedProgram> _programs = [];
    private readonly CommandManager _manager;
    private readonly DCPanels _panels;
    private readonly BTDesktopDaemon _daemon = new(_ => { });
    private bool _isPhone;
    /// <summary>
    /// Set once a connection is finalized and not reset, so it can be waited for only once in a
    /// test.
    /// </summary>
    private bool _isKnown;

    public LegacyPanelsTests()
    {
        // A window that was closed before has ended all connectors.
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        Environment.SetEnvironmentVariable(Simulate, _folder.Path);
        var diver = _diver.Connections.Diver;
        _manager = new(diver.Cache, diver.Profile, diver.Selection);
        // The program is connected before it is handed over, so no real process has to answer.
        var program = new PCConnector(arguments =>
        {
            _programs.Add(new PlayedProgram(arguments));
            _programs[^1].Connect();
            return _programs[^1];
        });
        var connection = new DaemonBluetoothConnection(_daemon, _ => { });
        var link = new MobileConnector(new DeviceProtocol.Mobile.LegacyTransport(connection), connection);
        var services = new LegacyWindowServices(_manager, diver.Profile, diver.Module.GetDiveLogs, DiveChoice.Show);
        // The layout goes in as a function, so a test can change _isPhone after the panels are
        // built.
        _panels = new DCPanels(diver.Module, _diver.Window.FrameController!, () => { }) { Older = new LegacyPanels(services, () => _isPhone, program, link) };
        _manager.OnConnectionFinalized += _ => _isKnown = true;
        // With mode 1, Open shows the older window; with 0 it shows the page that has the Add
        // button.
        Settings.BluetoothUiMode = 1;
    }

    public void Dispose()
    {
        Settings.BluetoothUiMode = 0;
        _diver.Connections.Diver.End(_manager);
        // The loop is pumped while the daemon ends, since a blocking wait would hold up any work
        // that needs this thread. The diver owns the loop and therefore goes last.
        _diver.Connections.Diver.Loop.PumpUntil(_daemon.DisposeAsync().AsTask());
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        Environment.SetEnvironmentVariable(Simulate, null);
        _folder.Dispose();
        _diver.Dispose();
    }

    [AvaloniaFact]
    public void The_desktop_window_connects_by_keyboard_and_its_end_disconnects()
    {
        _panels.Open();
        Assert.Equal((true, "Dive computers"), (_panels.IsOpen(), _diver.Page));
        // Enter works without a click or a Focus call, so opening the page must itself put the
        // keyboard on the way to connect.
        _diver.Window.Press(Key.Enter);
        _diver.WaitUntil(() => _isKnown);
        Assert.False(_diver.Find<WrapPanel>("Tabs").IsEnabled);
        _diver.Window.Press(Key.Tab);
        Assert.True(_diver.Find<Button>("DownloadDivesButton").IsFocused);

        // The picture's page has a way back.
        _diver.Click("UpdateStartupImageButton");
        Assert.Equal("Set start-up picture", _diver.Page);
        _diver.Window.Press(Key.Escape);
        Assert.Equal("Dive computers", _diver.Page);
        // Escape goes back one level at a time: the first left the picture's page, and this one
        // closes the window and so ends the connection.
        _diver.Window.Press(Key.Escape);
        _diver.WaitUntil(() => !_manager.IsConnected);
        Assert.Equal((false, null), (_panels.IsOpen(), _diver.Page));
        Assert.True(_programs[0].WasToldToEnd);

        // Opening again must offer a fresh connection after the first was ended.
        _panels.Open();
        _diver.Window.Press(Key.Enter);
        Assert.True(_diver.Find<Control>("SelectedComputerConnectWindow").IsVisible);
    }

    [AvaloniaFact]
    public void The_phones_window_keeps_the_keyboard_when_a_dive_computer_is_connected_and_its_end_disconnects()
    {
        // Puts one computer in reach; without this the folder is empty and no row would appear.
        _folder.Add(SimulatedFolder.Samples.First(file => file.Name.StartsWith("Brennic", StringComparison.Ordinal)));
        _isPhone = true;
        _panels.Open();
        var rows = _diver.Find<DiveComputerRows>("BTDeviceList");
        WaitUntil(() => rows.Children.Count > 0);
        _diver.Settle();
        rows.Children[0].Focus();
        _diver.Window.Press(Key.Enter);
        WaitUntil(() => _isKnown);
        // Tab reaches the download button only if the focus survived the change from the list to
        // the connected view.
        _diver.Window.Press(Key.Tab);
        Assert.True(_diver.Find<Button>("DownloadDivesButton").IsFocused);
        _panels.Close();
        WaitUntil(() => !_manager.IsConnected);
    }

    [AvaloniaFact]
    public void The_layout_chooses_the_window_when_it_opens_and_the_mode_closes_it()
    {
        _isPhone = true;
        _panels.Open();
        Assert.True(_diver.Find<ToggleButton>("ScanSwitch").IsChecked);
        _isPhone = false;
        _panels.Open();
        // The switch belongs to the phone's window. It is still there because a second Open on an
        // open window doesn't ask for the layout again.
        Assert.NotNull(_diver.Find<ToggleButton>("ScanSwitch"));
        // Changing the mode closes the page at once, without a call to Close.
        Settings.BluetoothUiMode = 0;
        Assert.Null(_diver.Page);
        _panels.Open();
        Assert.NotNull(_diver.Find<Button>("Add"));
    }

    /// <summary>The search and the connection need their pauses.</summary>
    private void WaitUntil(Func<bool> done) => _diver.WaitUntil(() =>
    {
        // Each check moves the loop's time on by 10 milliseconds, so a pause of half a second
        // takes about 50 checks.
        _diver.Connections.Diver.Loop.Advance(TimeSpan.FromMilliseconds(10));
        return done();
    });
}
