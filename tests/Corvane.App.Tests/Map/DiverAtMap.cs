using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveDetails;
using Corvane.App.Map;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;

namespace Corvane.App.Tests.Map;

/// <summary>A diver with the details of dives, whose place the large map takes. There is a button beside them.</summary>
internal sealed class DiverAtMap : IDisposable
{
    private readonly DiverWithLogBook _diver = new();
    private readonly UpsertDiveLogIntegrator _points;
    private readonly DiveDisplayPanelController _panels;
    private readonly DiveDetailsView _details = new();
    private readonly DiveLogSummaryPanelLocation _summary;

    public DiverAtMap()
    {
        _points = new(_diver.Cache, _diver.DiveSites, _diver.Selection, _ => null);
        _points.UpdateSession(_diver.Profile.Session);
        var location = new LocationServices(_diver.Cache, _diver.DiveSites, _points, new LocationDataSearch(null, _diver.DiveSites));
        var place = new Panel { Children = { new Border { Classes = { "panel" }, Child = _details } } };
        _details.Connect(new DetailServices(_diver.Cache, _diver.Selection, new Suggestions(_diver.Cache), location));
        _summary = _details.FindControl<DiveLogSummaryPanelLocation>("Location")!;
        _summary.Swapper = new DesktopDynamicPanelLocationSwapper(place, () => new DiveLogLocationPanelController(location));
        _panels = new(_diver.Cache, _diver.Selection);
        _panels.Join(_details);
        Window = new Window { Width = 700, Height = 420, Content = new DockPanel { Children = { Beside, place } } };
        Window.Show();
    }

    public Window Window { get; }

    public Button Beside { get; } = new() { Content = "Elsewhere" };

    public ScriptedPorts Ports => _diver.Ports;

    public DiveSiteRepository DiveSites => _diver.DiveSites;

    public bool SeesMap => _summary.Swapper!.IsOpen;

    /// <summary>Which the summary names.</summary>
    public string? DiveSite => _summary.FindControl<TextBlock>("WaypointInfo")!.Text;

    /// <summary>Whether there are fields for site and location.</summary>
    public bool CanDescribePlace => _summary.FindControl<Control>("LegacyLocationContainer")!.IsVisible;

    private LocationMap Map => _summary.Swapper!.LocationPanel!.FindControl<LocationMap>("Map")!;

    /// <summary>What the diver can read, also in menus.</summary>
    public IReadOnlyList<string> Texts
        => [.. Window.GetVisualDescendants().OfType<TextBlock>().Where(block => block.IsEffectivelyVisible).Select(block => block.Text).OfType<string>()];

    /// <summary>The middle of the small map beside the dive site.</summary>
    public GPSCoordinates SmallMapAt => _summary.FindControl<LocationMap>("Map")!.View.Location;

    /// <summary>Two dives at different places, as their dive computer has recorded these.</summary>
    public IReadOnlyList<DiveLog> StoreRecorded()
    {
        var dives = _diver.Store(SampleDives.ReefDives().Select(LogFile.Of));
        Settle();
        return dives;
    }

    /// <summary>New dives, which are then selected.</summary>
    public IReadOnlyList<DiveLog> Store(int count, int firstDay = 0)
    {
        var dives = _diver.Store(SampleDives.Daily(count, firstDay).Select(LogFile.Of));
        Settle();
        return dives;
    }

    public void Select(params IEnumerable<DiveLog> dives)
    {
        _diver.Selection.Select([.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)]);
        Settle();
    }

    public GeolocationSite MakeDiveSite(string name, double latitude, double longitude)
        => StoreDiveSite(new() { UniqueId = name, Name = name, Latitude = latitude, Longitude = longitude });

    public GeolocationSite StoreDiveSite(GeolocationSite site)
    {
        Await(DiveSites.InsertOrUpdateDiveSite(site));
        Settle();
        return site;
    }

    /// <summary>As if another installation had done it.</summary>
    public void MoveEntry(DiveLog dive, double latitude)
    {
        var entry = DiveLogWaypointUtils.GetEntryWaypoint(dive)! with { Latitude = latitude };
        DiveEdits.Apply(_diver.Cache, [DiveLogSerialNumberUtil.GetDiveID(dive)], details => details.GnssEntryLocation, MapWaypointSerializer.ConvertMapWaypointToString(entry));
        Settle();
    }

    public void OpenMap(GPSCoordinates at)
    {
        Click(new[] { "MapImageButton", "SetPlace" }.Select(name => _summary.FindControl<Button>(name)!).Single(button => button.IsEffectivelyVisible));
        Map.View.SetZoom(17);
        Map.View.GoTo(at);
        Settle();
    }

    public void Tap(double latitude, double longitude)
    {
        var (x, y) = Map.View.LocationToPosition(latitude, longitude)!.Value;
        // Into the pin, whose tip is at the place.
        Window.Click(Map.TranslatePoint(new Point(x, y - 10), Window)!.Value);
        Settle();
    }

    public double MapWidth => Map.Bounds.Width;

    /// <summary>So many pixels from the middle of the map.</summary>
    public void ClickMap(double right, double down)
    {
        Window.Click(Map.TranslatePoint(new Rect(Map.Bounds.Size).Center + new Point(right, down), Window)!.Value);
        Settle();
    }

    /// <summary>Takes the first place that is found.</summary>
    public void Search(string text)
    {
        Window.GetVisualDescendants().OfType<GeolocationSearchUI>().Single().FindControl<TextBox>("SearchText")!.Focus();
        Window.KeyTextInput(text);
        Settle();
        Press(Key.Enter);
    }

    /// <summary>Answers the one that was open.</summary>
    /// <param name="account">None for a new one.</param>
    public UserAccount OpenAccount(UserAccount? account = null)
    {
        var former = _diver.Profile.Session!.Account;
        Await(_diver.Profile.SwitchProfileToActive(account ?? UserAccounts.CreateNewUserAccount("another diver", "another diver", email: null)));
        Settle();
        return former;
    }

    public void Click(string text) => Click(FindButton(text));

    /// <summary>Clicks the part of a menu's entry that may lie beside the map.</summary>
    public void ClickLeftEnd(string text)
    {
        var start = FindButton(text).TranslatePoint(new Point(4, 12), Window)!.Value;
        Assert.True(start.X < Map.TranslatePoint(default, Window)!.Value.X);
        Window.Click(start);
        Settle();
    }

    public void Click(Control control)
    {
        Settle();
        Window.Click(control);
        Settle();
    }

    /// <summary>Writes over what the field holds.</summary>
    public void Type(string field, string text)
    {
        var box = FindField(field);
        box.Focus();
        box.SelectAll();
        Window.KeyTextInput(text);
        Settle();
    }

    public string? TextIn(string field) => FindField(field).Text;

    public void Press(Key key, RawInputModifiers modifiers = RawInputModifiers.None)
    {
        Window.Press(key, modifiers);
        Settle();
    }

    /// <summary>Everything is stored, and the screen shows it.</summary>
    public void Settle()
    {
        Await(DiveSites.GetDiveSites(_diver.Profile.Session!.DatabasePath));
        Await(_diver.Cache.FlushAsync());
        Await(Task.CompletedTask);
    }

    public void Dispose()
    {
        Settle();
        Window.Close();
        _panels.Dispose();
        _points.Dispose();
        _diver.Dispose();
    }

    private TextBox FindField(string name)
        => Window.GetVisualDescendants().OfType<CVUI_InputField>().Last(input => name.Equals(input.Header)).GetVisualDescendants().OfType<TextBox>().Single();

    private Button FindButton(string text) => Window.GetVisualDescendants().OfType<Button>().Last(button => button.IsEffectivelyVisible && text.Equals(button.Content));

    /// <summary>What began in the window goes on there, and the rest in the main loop.</summary>
    private void Await(Task task)
    {
        _diver.Loop.PumpUntil(() =>
        {
            Dispatcher.UIThread.RunJobs();
            return task.IsCompleted;
        });
        _diver.Loop.PumpAll();
        Dispatcher.UIThread.RunJobs();
    }
}
