using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveComputers;
using Corvane.App.Dialogs;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Start;
using Corvane.TestKit;
using Material.Icons;

namespace Corvane.App.Tests.DiveComputers;

public sealed class DCPanelsTests : IAsyncDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly MainWindow _window = new() { Width = 1280, Height = 720 };
    private readonly LogBookStart _logBook = new();
    private readonly Main _main;
    private readonly PlayedBluetooth _bluetooth = new();
    private readonly TimeProvider _clock = MachinePorts.Clock;
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();
    private DCPanels? _panels;
    private int _imports;

    public DCPanelsTests()
    {
        PersistentData.Folder = _folder.Path;
        _main = new Main(_window, _logBook);
    }

    /// <summary>All texts that are seen in the panel, without their colours.</summary>
    private string Texts
    {
        get
        {
            Dispatcher.UIThread.RunJobs();
            return string.Join('|', _window.FindControl<SidePanel>("SidePanel")!.GetVisualDescendants().OfType<TextBlock>()
                .Where(text => text.IsEffectivelyVisible).Select(text => text.Inlines is { Count: > 0 } runs ? runs.Text : text.Text));
        }
    }

    public async ValueTask DisposeAsync()
    {
        var closed = new TaskCompletionSource();
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        await closed.Task.WaitAsync(Patience.Longest);
        _main.Dispose();
        MachinePorts.Clock = _clock;
        Preferences.Open(null);
        PersistentData.Folder = null;
        _folder.Dispose();
    }

    [AvaloniaFact]
    public async Task A_dive_computer_is_added_disconnected_and_connected_again_by_keyboard()
    {
        await Open();
        Assert.Equal("Dive computers|Add your dive computer to fetch its dives over Bluetooth. From then on Corvane knows it.|Add dive computer", Texts);
        _window.Press(Key.Tab, Key.Enter);
        StopTime();
        Find("C8:0E:44:17", "Lorrin", -48);
        Find("5C:02:00:01", "Phone", -60);
        Find("C8:0E:1C:8E", "Varrow 2", -83);
        await WaitFor("Lorrin|C8:0E:44:17|Varrow 2|C8:0E:1C:8E");
        Assert.DoesNotContain("Phone", Texts);
        Assert.Equal(
            [MaterialIconKind.NetworkStrength4, MaterialIconKind.NetworkStrength2],
            _window.GetVisualDescendants().OfType<ImageIconBarSignalStrengthWidget>().Where(bars => bars.IsEffectivelyVisible).Select(bars => bars.Kind));
        Picture.Save(_window, "dive-computers");

        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer);
        Button("Lorrin").Focus(NavigationMethod.Tab);
        _window.Press(Key.Down, Key.Up, Key.Enter);
        await WaitFor("Disconnect");
        MachinePorts.Clock = _clock;
        Assert.Equal("Lorrin|Connected|Download dives|Disconnect|Dives|Firmware|More", Texts);

        Button("Disconnect").Focus(NavigationMethod.Tab);
        _window.Press(Key.Enter);
        await WaitFor("Not connected");
        // The button has gone, but not the keyboard.
        _window.Press(Key.Tab);
        Assert.True((_window.FocusManager!.GetFocusedElement() as Visual)?.FindAncestorOfType<DiveComputerPanelView>() is not null);
        _window.Press(Key.Escape);
        Assert.Equal("Dive computers|Add dive computer|Lorrin|Last connected: Just now", Texts);
        _window.Press(Key.Enter);
        Assert.DoesNotContain("Lorrin", Texts);
    }

    /// <summary>The diver finds the line under the pointer that was there.</summary>
    [AvaloniaFact]
    public async Task Lines_come_and_go_without_taking_the_keyboard_away()
    {
        await OpenAddition();
        Find("2", "Lorrin", -48);
        await WaitFor("Lorrin");
        var line = Button("Lorrin");
        line.Focus();
        _window.Click(_window.GetVisualDescendants().OfType<RowSwitchButton>().Single());
        line.Focus();
        Find("1", "Phone", -20);
        Find("3", "Talvin", -20);
        await WaitFor("Lorrin|2|Talvin|3|Phone|1");
        Assert.True(line.IsFocused);
        Assert.Same(line, Button("Lorrin"));
    }

    [AvaloniaFact]
    public async Task Without_Bluetooth_the_panel_says_so_and_offers_the_import()
    {
        _bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = LinkStatusCode.NO_BLUETOOTH_RADIO, ErrorMessage = "There is no Bluetooth here." };
        await OpenAddition();
        Assert.Equal("Add dive computer|There is no Bluetooth here.|Import dives|Try again", Texts);
        Picture.Save(_window, "dive-computers-no-bluetooth");
        _window.Click(Button("Import dives"));
        Assert.Equal(1, _imports);
    }

    [AvaloniaFact]
    public async Task A_connection_that_is_cancelled_leaves_the_list_as_it_was()
    {
        await OpenAddition();
        Find("1", "Lorrin", -48);
        await WaitFor("Lorrin");
        _window.Click(Button("Lorrin"));
        var dialogs = _window.FindControl<DialogHost>("DialogHost")!;
        Assert.True(dialogs.IsVisible);
        Picture.Save(_window, "dive-computer-connecting");
        _window.Click(dialogs.GetVisualDescendants().OfType<Button>().Single());
        await Patience.Until(() => !dialogs.IsVisible);
        Assert.Equal("drop 1", _bluetooth.Requests.First(request => request.StartsWith("drop")));
        Assert.Contains("Lorrin|1", Texts);
    }

    [AvaloniaFact]
    public async Task A_diver_hears_of_a_setting_that_cannot_be_kept()
    {
        await OpenAddition();
        Find("1", "Lorrin", -48);
        await WaitFor("Lorrin");
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer);
        _window.Click(Button("Lorrin"));
        await WaitFor("Disconnect");
        _panels!.ShowMore(_panels.Module.Agents.GetAgentList()[0]);
        Dispatcher.UIThread.RunJobs();
        using (var file = new DatabaseConnection(_logBook.Rooms!.Profile.Session!.DatabasePath)) file.Execute("DROP TABLE CustomDiveComputer");

        _window.Click(_window.GetVisualDescendants().OfType<RowSwitchButton>().Single(row => row.Name == "AutoConnect"));

        var dialogs = _window.FindControl<DialogHost>("DialogHost")!;
        await Patience.Until(() => dialogs.GetVisualDescendants().OfType<TextBlock>().Any(text => text.Inlines?.Text == "There was an error."));
        Dispatcher.UIThread.RunJobs();
        Assert.Single(Texts.Split('|'), "Firmware ID");
    }

    /// <summary>The page on which dive computers are added.</summary>
    private async Task OpenAddition()
    {
        await Open();
        _panels!.ShowAddDiveComputer();
        StopTime();
    }

    /// <summary>Otherwise a dive computer that isn't heard for a while leaves the list.</summary>
    private static void StopTime() => MachinePorts.Clock = new TestClock();

    private async Task Open()
    {
        await _main.Start();
        var rooms = _logBook.Rooms!;
        var module = new DiveComputerModule(
            _bluetooth, _bluetooth, _bluetooth.DropLink, rooms.LocalCache, rooms.Profile, rooms.KnownDiveComputers, rooms.Browsing.Selection);
        _panels = new DCPanels(module, _window.FrameController!, () => _imports++);
        _window.FindControl<HeaderMenu>("Header")!.AddSidePanel("menu/connect", _panels);
        _window.Show();
        _panels.Open();
    }

    /// <summary>What is to be stored first, or follows dive computers in reach, takes a moment.</summary>
    private Task WaitFor(string text) => Patience.Until(() => Texts.Contains(text, StringComparison.Ordinal));

    private Button Button(string text) => _window.FindControl<SidePanel>("SidePanel")!.GetVisualDescendants().OfType<TextBlock>()
        .First(block => block.Text == text && block.IsEffectivelyVisible).FindAncestorOfType<Button>()!;

    private void Find(string id, string name, int signal)
    {
        _bluetooth.Find(new DiscoveredDevice { Id = id, Name = name, SignalStrength = signal, ConnectionKind = ConnectionKinds.LowEnergy });
        Dispatcher.UIThread.RunJobs();
    }
}
