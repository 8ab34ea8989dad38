/*
 * Runs the whole application window over a log book in a temporary folder and checks the phone
 * layout, the desktop layout and the change between them. Open has to come first in a test: it
 * starts the log book, creates window, main object and ports, stores sample dives and selects the
 * newest. After that, Click, Resize and Swipe act on the window and settle it, while Find and Sees
 * look only at controls that are effectively visible, so the same lookup answers for whichever
 * layout is shown. Selection, preferences and data folder are static, which is why DisposeAsync
 * resets them.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.LogicalTree;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Cards;
using Corvane.App.Dialogs;
using Corvane.App.DiveDetails;
using Corvane.App.DiverSettings;
using Corvane.App.DiveTable;
using Corvane.App.Graph;
using Corvane.App.Keyboard;
using Corvane.App.Map;
using Corvane.App.Phone;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Statistics;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.Map;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.App.Tests.Phone;

public sealed class PhoneLayoutTests : IAsyncDisposable
{
    /// <summary>
    /// The two sizes lie on either side of the width at which the window changes its layout, so
    /// resizing between them crosses the limit.
    /// </summary>
    private static readonly Size Upright = new(420, 900);
    private static readonly Size Desktop = new(1280, 800);

    private readonly TemporaryFolder _folder = new();
    private readonly LogBookStart _logBook = new();
    /// <summary>
    /// Null until Open has run. DisposeAsync relies on it too, so a test that never opened the
    /// window would fail while cleaning up.
    /// </summary>
    private MainWindow _window = null!;
    private Main? _main;
    private ScriptedPorts? _ports;

    /// <summary>
    /// One instance for the whole process: a selection or filter left behind would reach the next
    /// test.
    /// </summary>
    private static SelectionState Selection => SelectionState.Instance;

    /// <summary>
    /// The order matches ActivePanelIndex, so Tabs[1] is the statistics tab for which OpenTab gives
    /// 1, and Tabs[4] is the one titled \"More\".
    /// </summary>
    private ToggleButton[] Tabs => [.. Find<HomeNavigationController>().GetVisualDescendants().OfType<ToggleButton>()];

    /// <summary>The title of the page that is open.</summary>
    private string? Page => _window.FindControl<SidePanel>("SidePanel") is { IsVisible: true } panel ? panel.FindControl<TextBlock>("Title")!.Text : null;

    public async ValueTask DisposeAsync()
    {
        // The window is awaited until it has really closed before main object and ports are
        // disposed. The static state is cleared next, and the folder goes last, when the log book
        // no longer works in it.
        var closed = new TaskCompletionSource();
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        await closed.Task.WaitAsync(Patience.Longest);
        _main!.Dispose();
        _ports!.Dispose();
        Selection.Reset();
        Preferences.Open(null);
        PersistentData.Folder = null;
        _folder.Dispose();
    }

    [AvaloniaFact]
    public async Task An_empty_log_book_shows_its_invitation_whose_buttons_lead_to_the_tabs()
    {
        await Open(Upright, dives: 0);
        Assert.Equal((true, 0, false), (Sees<Button>("Import"), OpenTab, Sees<HeaderMenu>()));
        Click(Find<Button>("DiveComputers"));
        Assert.Equal((2, "Dive computers", false), (OpenTab, Page, Sees<Button>("Import")));
        // A tab's own page has nothing to go back to, so Escape changes neither tab nor page.
        _window.Press(Key.Escape);
        Assert.Equal((2, "Dive computers"), (OpenTab, Page));
        Click(Tabs[0]);
        Assert.True(Sees<Button>("Import"));
    }

    [AvaloniaFact]
    public async Task Only_a_dive_that_the_diver_chooses_opens_and_Escape_or_the_arrow_leads_back()
    {
        await Open(Upright);
        // The newest dive is already selected by Open, yet the list stays in front: selecting is
        // not the same as opening.
        Assert.Equal((1, true, false), (Selection.SelectedDives.Count, Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>()));
        Assert.False(Sees<Button>("Face"));

        Click(Cards[0]);
        Assert.Equal((false, true, true), (Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>(), Sees<DiveGraphPanel>()));
        _window.Press(Key.Escape);
        Assert.Equal((true, false), (Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>()));

        // The keyboard is on the dives again.
        _window.Press(Key.Down);
        // An arrow key moves among the dives without opening one; that takes Enter.
        Assert.False(Sees<DiveDetailsView>());
        _window.Press(Key.Enter);
        Assert.True(Sees<DiveDetailsView>());
        Click(Find<MobileDiveDetailsWindow>().GetVisualDescendants().OfType<Button>().First(button => button.Classes.Contains("back")));
        // This is longer than a held key takes to begin repeating. A repeat left over from Enter
        // would have opened the dive again by now.
        await Task.Delay(KeyRepeat.DelayBeforeRepeating * 1.2);
        Settle();
        Assert.False(Sees<DiveDetailsView>());
    }

    [AvaloniaFact]
    public async Task Each_tab_closes_the_others_and_a_second_press_changes_nothing()
    {
        await Open(Upright);
        Click(Cards[0]);
        Click(Tabs[1]);
        var figures = Find<MobileDiveLogStatisticsView>();
        Click(Tabs[1]);
        // The view is compared as an object, so a second press that built the page anew would fail
        // even if it looked the same.
        Assert.Equal((figures, true, 1), (Find<MobileDiveLogStatisticsView>(), Tabs[1].IsChecked, OpenTab));
        Click(Tabs[4]);
        Click(Find<Button>("SettingsButton"));
        Assert.Equal(("Settings", false), (Page, Sees<MobileDiveLogStatisticsView>()));
        Click(Tabs[4]);
        Assert.Equal("Settings", Page);
        // The first Escape leads from the settings back to \"More\", and the second must not leave
        // that page.
        _window.Press(Key.Escape, Key.Escape);
        Assert.Equal(("More", 4), (Page, OpenTab));
        Click(Find<Button>("AboutButton"));
        _window.Press(Key.Escape);
        Assert.Equal("More", Page);

        Click(Tabs[0]);
        Assert.Equal((null, true, false), (Page, Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>()));
        Click(Find<Button>("LifetimeStats"));
        Assert.Equal(1, OpenTab);
    }

    [AvaloniaFact]
    public async Task Both_layouts_name_the_groups_that_the_statistics_show()
    {
        await Open(Upright);
        Click(Tabs[1]);
        // Groups looks up the drop-down that is visible at the moment, so the index is set in one
        // layout and read in the other, in both directions.
        Groups.SelectedIndex = 2;
        Resize(Desktop);
        Find<HeaderMenu>().GetVisualDescendants().OfType<ToggleButton>().Single(button => "Statistics".Equals(button.Content)).IsChecked = true;
        Settle();
        Assert.Equal(2, Groups.SelectedIndex);
        Groups.SelectedIndex = 4;
        Resize(Upright);
        Click(Tabs[1]);
        Assert.Equal(4, Groups.SelectedIndex);
    }

    [AvaloniaFact]
    public async Task A_window_dragged_across_the_limit_keeps_what_the_diver_does_and_its_panels()
    {
        await Open(Desktop);
        var panels = Find<PanelLayoutView>();
        panels.LoadFullscreenLayout();
        // The details may be hidden behind another tab of the layout. They have to be in front
        // before their field can take the focus.
        panels.BringToFront(panels.Panels.Single(panel => panel.Key == "details").Child!);
        Settle();
        // Kept in a variable because the header is not visible in the narrow window, where Find
        // would not come upon its buttons.
        var statistics = Find<HeaderMenu>().GetVisualDescendants().OfType<ToggleButton>().Single(button => "Statistics".Equals(button.Content));
        var note = _window.GetVisualDescendants().OfType<DetailText>().Single(field => field.Field == nameof(DiveLogDetails.Notes));
        note.Focus();
        _window.KeyTextInput("Two eagle");

        Resize(Upright);
        // The same text control has moved to the phone page and still has the focus, so \" rays\"
        // can be typed without another click.
        Assert.Equal((false, true, true), (Sees<HeaderMenu>(), Sees<DiveDetailsView>(), note.IsFocused));
        _window.KeyTextInput(" rays");
        Resize(Desktop);
        Assert.Equal((true, true, "Two eagle rays"), (Sees<HeaderMenu>(), note.IsFocused, note.Text));
        Assert.Single(_window.GetVisualDescendants().OfType<PanelTabs>());
        // The details were lent to the phone page. A panel without its child would mean that they
        // had not been put back.
        Assert.DoesNotContain(panels.Panels, panel => panel.Child is null);

        statistics.IsChecked = true;
        await Selection.SetCurrentFilter("Kelp");
        Resize(Upright);
        _window.Press(Key.Escape);
        // The filter was set while the desktop was shown and must also stand in the list that the
        // phone shows after Escape.
        Assert.Equal(("Kelp", true), (Find<DesktopDiveList>().FindControl<TextBox>("Filter")!.Text, Sees<DiveFeedWindowController>()));
        Resize(Desktop);
        Assert.Equal((true, true), (statistics.IsChecked, Sees<StatisticsPanel>()));
    }

    [AvaloniaTheory]
    [InlineData(nameof(DiveLogDetails.Notes))]
    [InlineData(nameof(DiveLogDetails.AirTemperature))]
    public async Task A_text_goes_on_where_it_was_in_a_window_dragged_across_the_limit(string name)
    {
        await Open(Upright);
        Click(Tabs[1]);
        Resize(Desktop);
        var field = BeginText(name);
        _window.KeyTextInput("Two mantas and ");
        Resize(Upright);
        _window.KeyTextInput("a turtle");
        (field.SelectionStart, field.SelectionEnd) = (0, 3);
        Resize(Desktop);
        // The selection from 0 to 3 covers \"Two\". It has to survive the change of layout, so
        // that typing replaces this word and leaves the rest.
        _window.KeyTextInput("Six");
        Assert.Equal("Six mantas and a turtle", field.Text);

        var filter = Find<TextBox>("Filter");
        filter.Focus();
        _window.KeyTextInput("Ke");
        Resize(Upright);
        // The filter field passes the same trial: \"Ke\" from the wide window and \"lp\" from the
        // narrow one make one word.
        _window.KeyTextInput("lp");
        Assert.Equal("Kelp", filter.Text);
    }

    [AvaloniaFact]
    public async Task An_open_picker_goes_along_with_what_is_chosen_and_half_typed_in_it()
    {
        await Open(Desktop);
        Click(Find<Button>("TimeButton"));
        Find<ListBox>("Clock").SelectedIndex = 1;
        Find<TextBox>("Hours").Focus();
        Find<TextBox>("Hours").SelectAll();
        _window.KeyTextInput("0");
        Resize(Upright);
        // Continues the \"0\" typed before the resize, giving 09. With the second entry of the
        // clock list chosen, this becomes 9 + 12 = 21 hours.
        _window.KeyTextInput("9");
        Assert.True(Sees<DiveDetailsView>());
        _window.Press(Key.Enter);
        Assert.Equal(21, SelectedDives.Single().DiveLogDetails.DiveDate.Hour);
    }

    [AvaloniaFact]
    public async Task What_is_typed_about_a_point_on_the_map_stays_in_its_field()
    {
        await Open(Desktop);
        Click(Find<Button>("SetPlace"));
        await Find<DiveLogLocationPanelController>().OpenWaypointEditMenu(new MapWaypoint(new GPSCoordinates(28.5, 34.5)));
        Settle();
        var longitude = Find<PositionFields>().FindControl<TextBox>("Longitude")!;
        longitude.Focus();
        // Everything is marked so that \"12\" replaces the old longitude. The \"3\" after the
        // resize must follow it, not replace it, as would happen if the field were marked anew.
        longitude.SelectAll();
        _window.KeyTextInput("12");
        Resize(Upright);
        _window.KeyTextInput("3");
        Assert.Equal("123", longitude.Text);
    }

    [AvaloniaFact]
    public async Task A_question_about_a_text_leads_back_to_it_in_the_other_layout()
    {
        await Open(Desktop);
        // Questions now appear in the window itself, so that keys can answer them there and the
        // focus has to find its way back to the text.
        MachinePorts.Dialogs = new WindowDialogs(_window.FindControl<DialogHost>("DialogHost")!);
        var dives = _main!.LocalCache!.GetDiveLogList();
        // One dive gets a different temperature, so the selected dives do not agree on the field
        // that is edited next.
        DiveEdits.Apply(_main.LocalCache, [DiveLogSerialNumberUtil.GetDiveID(dives[0])], details => details.AirTemperature, "31");
        Selection.Select(dives.Select(DiveLogSerialNumberUtil.GetDiveID));
        Settle();
        BeginText(nameof(DiveLogDetails.AirTemperature));
        _window.KeyTextInput("2");
        Resize(Upright);
        // Tab leaves the field and raises the question, and Enter answers it. The focus returns to
        // the text, where \"9\" follows the \"2\" already typed.
        _window.Press(Key.Tab, Key.Enter);
        _window.KeyTextInput("9");
        Resize(Desktop);
        // Writes out what is still being edited; the dives are checked only after this, and all of
        // them must have 29.
        EditableText.CommitAll();
        Assert.All(SelectedDives, dive => Assert.Equal("29", dive.DiveLogDetails.AirTemperature.Value));
    }

    [AvaloniaFact]
    public async Task The_dive_that_the_diver_looks_at_is_in_view_on_the_way_back_and_in_the_wide_window()
    {
        await Open(Desktop, dives: 60);
        var table = Find<DataGrid>("Table");
        // Scrolled to the first item on purpose, with enough dives that a list does not show all
        // of them at once.
        table.ScrollIntoView(table.ItemsSource.Cast<object>().First(), null);
        BeginText(nameof(DiveLogDetails.Notes));
        Resize(Upright);
        _window.Press(Key.Escape);
        Settle();
        Assert.Contains(Cards, card => card.Classes.Contains("chosen"));

        Click(Cards[0]);
        Resize(Desktop);
        // The table creates rows only around what is in view, so a visible chosen row shows that
        // the table has scrolled to the dive picked in the narrow window.
        Assert.Contains(table.GetVisualDescendants().OfType<DataGridRow>(), row => row.Classes.Contains("chosen") && row.IsEffectivelyVisible);
    }

    [AvaloniaFact]
    public async Task What_each_panel_shows_is_in_the_narrow_window_too()
    {
        await Open(Desktop);
        // The list is built now because the query is lazy: evaluated after the resize, it would
        // walk the changed panels instead of naming what they held before.
        var shown = Find<PanelLayoutView>().Panels.SelectMany(ContentsOf).ToList();
        Assert.NotEmpty(shown);
        Resize(Upright);
        // A control that no page has taken over would have no window above it.
        Assert.All(shown, content => Assert.Same(_window, TopLevel.GetTopLevel(content)));

        // Panels and decorators only hold the others.
        static IEnumerable<Control> ContentsOf(Control control)
            => control is Panel or Decorator ? control.GetVisualChildren().OfType<Control>().SelectMany(ContentsOf) : [control];
    }

    [AvaloniaFact]
    public async Task A_page_that_the_desktop_has_opened_stays_and_gets_its_way_back()
    {
        await Open(Desktop);
        Click(Find<HeaderMenu>().GetVisualDescendants().OfType<ToggleButton>().Single(button => "Settings".Equals(button.Content)));
        var settings = Find<SettingsUI>();
        Resize(Upright);
        Assert.Equal((settings, 4, false), (Find<SettingsUI>(), OpenTab, Sees<DiveFeedWindowController>()));
        Resize(Desktop);
        // The page is the same object throughout, but its back button is needed only on the phone.
        Assert.Equal((settings, false), (Find<SettingsUI>(), _window.FindControl<SidePanel>("SidePanel")!.FindControl<Button>("Back")!.IsVisible));

        Resize(Upright);
        _window.Press(Key.Escape);
        Assert.Equal("More", Page);
        Resize(Desktop);
        // \"More\" is a page of the phone only, so nothing stays open in the side panel of the
        // wide window.
        Assert.Null(Page);

        Click(Find<HeaderMenu>().GetVisualDescendants().OfType<ToggleButton>().Single(button => "Accounts".Equals(button.Content)));
        Resize(Upright);
        Resize(Desktop);
        // Having passed through the phone layout must leave no trace: Escape closes the page here
        // and does not lead to \"More\".
        _window.Press(Key.Escape);
        Assert.Null(Page);
    }

    [AvaloniaFact]
    public async Task An_open_map_goes_along_and_covers_the_phone()
    {
        await Open(Desktop);
        Click(Find<Button>("SetPlace"));
        var map = Find<DiveLogLocationPanelController>();
        Resize(Upright);
        // The map takes the whole phone, including the tabs, and is still the object that was
        // opened on the desktop.
        Assert.Equal((map, false), (Find<DiveLogLocationPanelController>(), Sees<HomeNavigationController>()));
        _window.Press(Key.Escape);
        Settle();
        Assert.Equal((false, true), (Sees<DiveLogLocationPanelController>(), Sees<DiveDetailsView>()));

        Click(Find<Button>("SetPlace"));
        Resize(Desktop);
        Assert.Equal((true, true), (Sees<DiveLogLocationPanelController>(), Sees<HeaderMenu>()));
        // This point lies in the wide window beside the map, and a click there closes the map and
        // uncovers the details.
        _window.Click(new Point(600, 20));
        Assert.Equal((false, true), (Sees<DiveLogLocationPanelController>(), Sees<DiveDetailsView>()));
    }

    [AvaloniaFact]
    public async Task A_phone_opens_as_the_diver_last_held_it()
    {
        await Open(Upright, isPhone: true, orientation: 4);
        // The stored orientation decides: 4 gives the wide 900 by 420, although an upright size
        // was asked for.
        Assert.Equal(new Size(900, 420), _window.ClientSize);
    }

    [AvaloniaFact]
    public async Task A_phone_held_across_has_dives_and_details_side_by_side_until_it_is_turned()
    {
        await Open(new Size(900, 420), isPhone: true);
        Assert.Equal((true, true, false), (Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>(), Sees<Button>("Back")));
        // With list and details side by side there is no way back to go, so Escape must leave the
        // details open.
        _window.Press(Key.Escape);
        Assert.True(Sees<DiveDetailsView>());

        // Writing the setting turns the window: 1 swaps it to 420 by 900, and 4 turns it back,
        // where the details reappear.
        Settings.MobileDeviceOrientation = 1;
        Settle();
        Assert.Equal((new Size(420, 900), true, false), (_window.ClientSize, Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>()));
        Settings.MobileDeviceOrientation = 4;
        Settle();
        Assert.Equal((new Size(900, 420), true), (_window.ClientSize, Sees<DiveDetailsView>()));
    }

    [AvaloniaTheory]
    [InlineData(420, 900, false)]
    [InlineData(900, 420, true)]
    public async Task A_deleted_dive_leads_back_to_the_others_unless_they_are_beside_it(int width, int height, bool staysOpen)
    {
        await Open(new Size(width, height), isPhone: true);
        Click(Cards[0]);
        _ports!.Answers.Enqueue(AlertAnswer.Affirmed);
        var before = _main!.LocalCache!.GetDiveLogList().Count;
        Click(Find<Button>("Delete"));
        // The deletion finishes some time after the click, so the count is watched until it
        // differs from the one taken before.
        await Patience.Until(() => _main.LocalCache.GetDiveLogList().Count != before);
        Settle();
        Assert.Equal((before - 1, staysOpen), (_main.LocalCache.GetDiveLogList().Count, Sees<DiveDetailsView>()));
    }

    [AvaloniaFact]
    public async Task Another_account_opens_at_its_dives_and_the_same_one_anew_where_the_diver_is_typing()
    {
        await Open(Upright);
        Click(Cards[0]);
        var (profile, former) = (_logBook.Rooms!.Profile, _logBook.Rooms.Profile.Session!);
        // A later write time makes the unchanged file look as if it had been written elsewhere, so
        // that FollowFile opens the session anew.
        File.SetLastWriteTimeUtc(former.DatabasePath, DateTime.UtcNow.AddSeconds(1));
        await profile.FollowFile();
        Settle();
        // The session was replaced for the same account, and the dive that was open stays open.
        // The change to another account below leads to the list instead.
        Assert.Equal((true, true), (former.IsReplaced, Sees<DiveDetailsView>()));
        var account = UserAccounts.CreateNewUserAccount("ines", "Ines", email: null);
        // The new account gets a dive before it is opened, and the store is closed again first.
        using (var store = LogBookFile.Open(account.Config.DatabaseFilePath))
            await store.UpsertLogDataAsync([SampleDives.UnderIce()], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]);
        await profile.SetActiveAccount("ines");
        Settle();
        Assert.Equal((true, false), (Sees<DiveFeedWindowController>(), Sees<DiveDetailsView>()));
    }

    [AvaloniaFact]
    public async Task A_phone_that_has_dives_takes_more_of_them_from_files()
    {
        await Open(Upright);
        var file = LogFile.Of(SampleDives.TrimixWreck());
        _ports!.ChosenPaths = [_folder.File(file.Name)];
        // The file has to exist before the import button is clicked, as its path stands for what
        // the diver picks.
        await File.WriteAllBytesAsync(_ports.ChosenPaths[0], file.Content);
        Click(Tabs[4]);
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Click(Find<Button>("ImportButton"));
        bool IsImported() => _main!.LocalCache!.GetDiveLogList().Any(dive => dive.DiveLogHeader.DiveNumber == 131);
        // Up to 1000 rounds of 10 ms, so at least ten seconds, are allowed for the import. If it
        // fails, the alerts shown become the message of the assertion.
        for (var i = 0; i < 1000 && !IsImported(); i++) await Task.Delay(10);
        Assert.True(IsImported(), string.Join("; ", _ports.Alerts.Select(alert => alert.Text)));
    }

    [AvaloniaFact]
    public async Task The_profile_fills_the_turned_phone_and_comes_back_with_what_was_switched_on()
    {
        await Open(Upright, isPhone: true);
        Click(Cards[0]);
        var profile = Find<DiveGraphPanel>();
        Click(Find<Button>("GraphData"));
        // Opening the menu of the profile's data turns the upright phone, so the profile gets the
        // width.
        Assert.Equal((new Size(900, 420), true, false), (_window.ClientSize, Sees<GraphSeriesToggleMenu>(), Sees<DiveDetailsView>()));
        _window.Press(Key.Escape);
        Assert.Equal((false, true), (Sees<GraphSeriesToggleMenu>(), Sees<GraphMobileLandscape>()));
        // The first Escape closed only the menu. The second leaves the wide profile and turns the
        // phone back.
        _window.Press(Key.Escape);
        Assert.Equal((Upright, true, false), (_window.ClientSize, Sees<DiveDetailsView>(), Sees<GraphMobileLandscape>()));
        // The graph panel is moved and not rebuilt, so what was switched on in it is kept.
        Assert.Equal(profile, Find<MobileDiveDetailsWindow>().GetVisualDescendants().OfType<DiveGraphPanel>().Single());
    }

    [AvaloniaFact]
    public async Task A_finger_scrolls_wherever_it_begins_and_uses_what_it_taps()
    {
        await Open(Upright, dives: 30);
        var cards = List.GetVisualDescendants().OfType<ScrollViewer>().First();
        var former = cards.Offset.Y;
        // A finger moving 200 pixels down pulls earlier content into view, so the offset shrinks.
        // The card under the finger must not open.
        Swipe(new Point(200, 500), 200);
        Assert.Equal((true, false), (cards.Offset.Y < former, Sees<DiveDetailsView>()));
        await ComeToRest(cards);
        Swipe(Cards[1].TranslatePoint(new Point(100, 40), _window)!.Value, 0);
        Assert.True(Sees<DiveDetailsView>());

        var page = Find<MobileDiveDetailsWindow>().FindControl<ScrollViewer>("Scroll")!;
        var notes = _window.GetVisualDescendants().OfType<DetailText>().Single(field => field.Field == nameof(DiveLogDetails.Notes));
        notes.Text = "A long drift along the wall";
        Settle();
        // The finger starts on the notes and moves up: the page scrolls, and the field must not
        // take the focus as it would from a tap.
        Swipe(notes.TranslatePoint(new Point(200, 20), _window)!.Value, -150);
        Assert.Equal((true, false), (page.Offset.Y > 0, notes.IsFocused));
        await ComeToRest(page);
        Swipe(notes.TranslatePoint(new Point(60, 20), _window)!.Value, 0);
        Assert.True(notes.IsFocused);
        // A tap 60 pixels into the text puts the caret there. The range, out of 27 characters,
        // allows for differing letter widths but rules out start and end.
        Assert.InRange(notes.CaretIndex, 3, 12);
    }

    [AvaloniaTheory]
    [InlineData(360, 640)]
    [InlineData(420, 900)]
    [InlineData(900, 420)]
    public async Task Picture_in_size(int width, int height)
    {
        await Open(new Size(width, height), isPhone: true);
        Picture.Save(_window, $"phone-dives-{width}");
        Click(Cards[0]);
        Picture.Save(_window, $"phone-dive-{width}");
    }

    private DiveCardList List => Find<DiveCardList>();

    /// <summary>
    /// The list keeps containers only for dives near the view. Those whose top is above the list's
    /// edge are left out, so Cards[0] is one that can be clicked.
    /// </summary>
    private Control[] Cards => [.. List.GetRealizedContainers().Where(card => card.TranslatePoint(default, List) is { Y: >= 0 })];

    private DropDown Groups => Find<StatisticsPanel>().FindControl<DropDown>("CategoryDropdown")!;

    private int OpenTab => Find<HomeNavigationController>().ActivePanelIndex;

    private IReadOnlyList<DiveLog> SelectedDives => _main!.LocalCache!.GetDiveLogsByIds(Selection.SelectedDives);

    private DetailText BeginText(string name)
    {
        // Searches the logical tree and does not ask for visibility, since the field may still be
        // covered. It is uncovered and laid out before it gets the focus, which a hidden control
        // would refuse.
        var field = Find<DiveDetailsView>().GetLogicalDescendants().OfType<DetailText>().First(field => field.Field == name);
        field.Uncover();
        Settle();
        field.Focus();
        return field;
    }

    private async Task Open(Size size, int dives = 4, bool isPhone = false, int? orientation = null)
    {
        // The folder is set before the log book starts, so that it works in the temporary folder.
        PersistentData.Folder = _folder.File("data");
        await _logBook.Run();
        // Set before the window is created, which then opens in this orientation. Without a given
        // value, 3 stands for a wide size and 1 for an upright one.
        if (isPhone) Settings.MobileDeviceOrientation = orientation ?? (size.Width > size.Height ? 3 : 1);
        _window = new MainWindow { IsAlwaysPhone = isPhone };
        _window.SetSize(size);
        _main = new Main(_window, _logBook);
        _ports = new ScriptedPorts();
        _window.Show();
        await _main.Start();
        CVCVersion.LastUserInfoExaminedVersion = CVCVersion.Version;
        // The kelp forest dive comes on top of the daily ones: the default of 4 gives five dives,
        // and 0 leaves the log book empty.
        if (dives > 0) await _main.LocalCache!.UpsertLogDataAsync([SampleDives.KelpForest(), .. SampleDives.Daily(dives)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))], DiveOrigin.File);
        Selection.SelectNewest(_main.LocalCache!.GetDiveLogList());
        Settle();
    }

    private void Resize(Size size)
    {
        (_window.Width, _window.Height) = (size.Width, size.Height);
        Settle();
    }

    private void Click(Control control)
    {
        _window.Click(control);
        Settle();
    }

    /// <summary>Without a way it is a tap.</summary>
    private void Swipe(Point from, double way)
    {
        var finger = _window.TouchBegin(from);
        // Adding 0.1 ten times gives slightly less than 1, so there are ten moves and the last one
        // practically reaches the end. With a way of 0 none is sent.
        for (var part = 0.1; way != 0 && part <= 1; part += 0.1) _window.TouchMove(finger, from + new Point(0, way * part));
        _window.TouchEnd(finger, from + new Point(0, way));
        Settle();
    }

    /// <summary>After a quick finger a page goes on by itself, and a touch would only stop it.</summary>
    private static async Task ComeToRest(ScrollViewer page)
    {
        Vector former;
        do
        {
            former = page.Offset;
            // At the end it takes a fifth of a second for one pixel.
            await Task.Delay(300);
            Settle();
        }
        while (page.Offset != former);
    }

    private static void Settle()
    {
        // Jobs can ask for a frame and a frame can post new jobs, so a single round could leave a
        // layout half done.
        for (var i = 0; i < 3; i++)
        {
            Dispatcher.UIThread.RunJobs();
            AvaloniaHeadlessPlatform.ForceRenderTimerTick();
        }
    }

    private bool Sees<T>(string? name = null) where T : Control => Visible<T>(name).Any();

    private T Find<T>(string? name = null) where T : Control => Visible<T>(name).First();

    /// <summary>
    /// Evaluated anew at each use and in the order of the visual tree. Find takes the first match
    /// and throws when nothing visible fits.
    /// </summary>
    private IEnumerable<T> Visible<T>(string? name) where T : Control
        => _window.GetVisualDescendants().OfType<T>().Where(control => control.IsEffectivelyVisible && (name is null || control.Name == name));
}
