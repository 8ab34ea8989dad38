using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveDetails;
using Corvane.App.DiveTable;
using Corvane.App.Graph;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Tests.DiveDetails;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Graph;
using Corvane.TestKit;

namespace Corvane.App.Tests.Shell;

public sealed class PanelLayoutViewTests : IDisposable
{
    private const string First = "(profile / (dives | details))";

    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    private readonly ScriptedPorts _ports = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly SelectionState _selection = new();
    private readonly LogBookParts _parts = new();
    private readonly MemoryCache _cache;
    private readonly DetailServicesInMemory _details;
    private readonly DiveDisplayPanelController _panels;
    private readonly DiveListRows _rows;
    private readonly Window _window;

    public PanelLayoutViewTests()
    {
        MachinePorts.MainLoop = new WindowMainLoop();
        _cache = new MemoryCache(StoredDives.Of(SampleDives.TrimixWreck()), StoredDives.Of(SampleDives.RebreatherWall()));
        _details = new(_cache, _selection);
        (_rows, _panels) = (new DiveListRows(_cache, _selection), new DiveDisplayPanelController(_cache, _selection));
        _parts.FindControl<DesktopDiveList>("Table")!.Initialize(_cache, _selection, _rows);
        _parts.FindControl<DiveDetailsView>("Details")!.Connect(_details.Services);
        _panels.Join(_parts.FindControl<DiveDetailsView>("Details")!);
        _panels.Join(_parts.FindControl<DiveGraphPanel>("Profile")!);
        _window = new Window { Width = 1280, Height = 720, Content = _parts };
        _window.Show();
        _selection.Select([DiveLogSerialNumberUtil.GetDiveID(_cache.GetDiveLogList()[0])]);
        Dispatcher.UIThread.RunJobs();
    }

    private PanelLayoutView Layout => _parts.FindControl<PanelLayoutView>("PanelLayout")!;

    private string Seen => Describe(Layout.Arrangement);

    public void Dispose()
    {
        _window.Close();
        _rows.Dispose();
        _panels.Dispose();
        _details.Dispose();
        MachinePorts.MainLoop = _formerLoop;
        _ports.Dispose();
        _settings.Dispose();
        _folder.Dispose();
    }

    [AvaloniaTheory]
    [InlineData("details", "dives", 0.1, 0.5, "(profile / (details | dives))")]
    [InlineData("dives", "details", 0.5, 0.9, "(profile / details / dives)")]
    [InlineData("details", "profile", 0.9, 0.5, "((profile | details) / dives)")]
    [InlineData("dives", "profile", 0.5, 0.5, "(profile, dives / details)")]
    [InlineData("profile", "dives", 0.5, 0.99, "((dives | details) / profile)")]
    [InlineData("dives", "dives", 0.1, 0.5, First)]
    public void A_panel_goes_where_the_diver_drags_it(string panel, string onto, double x, double y, string arrangement)
    {
        Drag(panel, onto, x, y);
        Assert.Equal(arrangement, Seen);
        Picture.Save(_window, "panels-" + panel + "-moved");
    }

    [AvaloniaFact]
    public void Escape_leaves_the_panel_where_it_was()
    {
        Drag("details", "profile", 0.9, 0.5, () => _window.Press(Key.Escape));
        Assert.Equal(First, Seen);
    }

    [AvaloniaFact]
    public void The_keyboard_moves_a_panel_and_stays_on_it()
    {
        Tab("profile").Focus(NavigationMethod.Tab);
        _window.Press(Key.Right, RawInputModifiers.Control);
        Assert.Equal("(dives | details | profile)", Seen);
        _window.Press(Key.Down, RawInputModifiers.Control);
        Assert.Equal("((dives | details) / profile)", Seen);
        _window.Press(Key.Up, RawInputModifiers.Control);
        Assert.Equal((First, true), (Seen, Tab("profile").IsFocused));
    }

    [AvaloniaFact]
    public void A_panel_that_is_moved_keeps_its_tab_its_zoom_and_what_is_being_typed()
    {
        var tabs = _parts.FindControl<DiveDetailsView>("Details")!.FindControl<TabControl>("Tabs")!;
        tabs.SelectedIndex = 2;
        Dispatcher.UIThread.RunJobs();
        var notes = tabs.GetVisualDescendants().OfType<DetailText>().Last();
        notes.Focus();
        _window.KeyTextInput("New fins, ");
        Layout.LoadCorvaneCloudLayout();
        _window.KeyTextInput("too");
        var plot = _parts.FindControl<DiveGraphPanel>("Profile")!.FindControl<PlotRenderInterface>("Plot")!;
        _window.MouseWheel(plot.TranslatePoint(new Rect(plot.Bounds.Size).Center, _window)!.Value, new Vector(0, 3));
        var zoom = Zoom();
        Assert.True(zoom.IsZoomedIn);

        Layout.LoadFullscreenLayout();
        Dispatcher.UIThread.RunJobs();
        Assert.Null(TopLevel.GetTopLevel(notes));
        Layout.BringToFront(_parts.FindControl<Panel>("PlaceOfDetails")!);
        Layout.LoadCorvaneCloudLayout();
        Dispatcher.UIThread.RunJobs();

        Assert.Equal((2, "New fins, too", true), (tabs.SelectedIndex, notes.Text, notes.IsEffectivelyVisible));
        Assert.Equal(zoom, Zoom());

        (bool IsZoomedIn, double, double) Zoom()
        {
            var time = PlotSeriesAxisTime.GetExistingTimeAxis(plot.ActualModel!)!;
            return (time.IsZoomedIn, Math.Round(time.ActualMinimum), Math.Round(time.ActualMaximum));
        }
    }

    [AvaloniaFact]
    public void Who_types_goes_on_typing_when_the_panels_are_laid_out_anew()
    {
        foreach (var field in new[] { _parts.FindControl<DesktopDiveList>("Table")!.FindControl<TextBox>("Filter")!, _parts.GetVisualDescendants().OfType<DetailText>().First() })
        {
            field.Focus();
            _window.KeyTextInput("re");
            Dispatcher.UIThread.RunJobs();
            Layout.LoadCorvaneCloudLayout();
            Dispatcher.UIThread.RunJobs();
            _window.KeyTextInput("ef");
            Assert.Equal("reef", field.Text);
        }
    }

    [AvaloniaFact]
    public void The_splitters_are_where_the_diver_put_them_in_a_window_of_another_size()
    {
        foreach (var splitter in Layout.GetVisualDescendants().OfType<GridSplitter>().ToList())
        {
            var grip = splitter.TranslatePoint(new Rect(splitter.Bounds.Size).Center, _window)!.Value;
            _window.MouseDown(grip, MouseButton.Left);
            _window.MouseMove(grip - new Point(100, 100));
            _window.MouseUp(grip - new Point(100, 100), MouseButton.Left);
            Dispatcher.UIThread.RunJobs();
        }

        var shares = Shares();
        Assert.InRange(shares.Height, 0.3, 0.4);
        Assert.InRange(shares.Width, 0.45, 0.53);
        Layout.SaveLayoutToFile(_folder.File("mine.layout"));
        Layout.LoadCorvaneCloudLayout();
        (_window.Width, _window.Height) = (1920, 1080);
        Layout.LoadLayoutFromFile(_folder.File("mine.layout"));
        Assert.Equal(shares.Width, Shares().Width, 0.01);
        Assert.Equal(shares.Height, Shares().Height, 0.01);

        Size Shares()
        {
            Dispatcher.UIThread.RunJobs();
            return new Size(PlaceOf("dives").Width / PlaceOf("profile").Width, PlaceOf("profile").Height / Layout.Bounds.Height);
        }
    }

    [AvaloniaTheory]
    [InlineData(false)]
    [InlineData(true)]
    public void Enter_on_the_dives_leads_to_the_text_used_last_and_Escape_back(bool areTabs)
    {
        var (dives, details) = (_parts.FindControl<DesktopDiveList>("Table")!, _parts.FindControl<DiveDetailsView>("Details")!);
        if (areTabs) Layout.LoadFullscreenLayout();
        Layout.BringToFront(dives);
        _selection.Select(_cache.GetDiveLogList().Select(DiveLogSerialNumberUtil.GetDiveID));
        Assert.True(dives.TakeKeyboard());
        Assert.Equal((nameof(DiveLogDetails.Buddy), 2), (EnterText(), _selection.SelectedDives.Count));

        _window.Press(Key.Escape, Key.Home);
        details.FindControl<TabControl>("Tabs")!.SelectedIndex = 2;
        Layout.BringToFront(_parts.FindControl<Panel>("PlaceOfDetails")!);
        Dispatcher.UIThread.RunJobs();
        details.GetVisualDescendants().OfType<DetailText>().Last().Focus();
        details.FindControl<TabControl>("Tabs")!.SelectedIndex = 0;
        Layout.BringToFront(dives);
        dives.TakeKeyboard();
        Assert.Equal((nameof(DiveLogDetails.GearNotes), 1), (EnterText(), _selection.SelectedDives.Count));

        string? EnterText()
        {
            _window.Press(Key.Enter);
            return (_window.FocusManager!.GetFocusedElement() as DetailText)?.Field;
        }
    }

    [AvaloniaFact]
    public async Task Layouts_are_saved_and_opened_as_files_and_both_remember_where()
    {
        await Layout.LoadLayoutFromFileBrowser();
        Assert.False(Preferences.Has(PanelLayoutView.IMPORT_LAST_SAVED_LAYOUT_KEY));

        Layout.LoadFullscreenLayout();
        _ports.ChosenPaths = [_folder.File("mine.layout")];
        await Layout.SaveCurrentLayoutWithFileBrowser();
        Layout.LoadCorvaneDesktopLayout();
        await Layout.LoadLayoutFromFileBrowser();
        Assert.Equal("profile, dives, details", Seen);
        await Layout.SaveCurrentLayoutWithFileBrowser();

        var documents = Environment.GetFolderPath(Environment.SpecialFolder.MyDocuments);
        var today = MachinePorts.Clock.GetLocalNow().ToString("yyyy-MM-dd");
        Assert.Equal(
            [$"Open layout||layout|{documents}", $"Choose where to save|PanelLayout {today}|layout|{documents}",
            $"Open layout||layout|{_folder.Path}", $"Choose where to save|PanelLayout {today}|layout|{_folder.Path}"],
            _ports.Choosers);
    }

    [AvaloniaFact]
    public async Task Another_file_changes_nothing_and_the_diver_is_told()
    {
        Layout.LoadCorvaneCloudLayout();
        var seen = Seen;
        _ports.ChosenPaths = [_folder.File("dives <b>.layout")];
        await File.WriteAllTextAsync(_ports.ChosenPaths[0], """{ "Log": 1 }""");
        await Layout.LoadLayoutFromFileBrowser();
        _ports.ChosenPaths = [_folder.File("gone.layout")];
        await Layout.LoadLayoutFromFileBrowser();
        Assert.Equal((seen, 2), (Seen, _ports.Alerts.Count));
        Assert.Contains("is not a layout", _ports.Alerts[0].Text);
    }

    /// <summary>Side by side "a | b", one above the other "a / b", tabs "a, b".</summary>
    private static string Describe(PanelArrangement part)
        => part.Parts is null ? string.Join(", ", part.Tabs!) : $"({string.Join(part.Split == PanelSplit.SideBySide ? " | " : " / ", part.Parts.Select(Describe))})";

    private TabItem Tab(string panel) => Layout.GetVisualDescendants().OfType<TabItem>().Single(tab => tab.Content is LogBookPanel shown && shown.Key == panel);

    private Rect PlaceOf(string panel)
    {
        var shown = Layout.GetVisualDescendants().OfType<LogBookPanel>().Single(shown => shown.Key == panel);
        return new Rect(shown.TranslatePoint(default, _window)!.Value, shown.Bounds.Size);
    }

    /// <param name="x">How far to the right in the panel that it is dropped on, from 0 to 1.</param>
    /// <param name="y">How far down.</param>
    private void Drag(string panel, string onto, double x, double y, Action? beforeDrop = null)
    {
        var (from, place) = (Tab(panel).TranslatePoint(new Rect(Tab(panel).Bounds.Size).Center, _window)!.Value, PlaceOf(onto));
        var to = place.Position + new Point(place.Width * x, place.Height * y);
        _window.MouseDown(from, MouseButton.Left);
        for (var i = 1; i <= 10; i++) _window.MouseMove(from + (to - from) * i / 10, RawInputModifiers.LeftMouseButton);
        beforeDrop?.Invoke();
        _window.MouseUp(to, MouseButton.Left);
        Dispatcher.UIThread.RunJobs();
    }
}
