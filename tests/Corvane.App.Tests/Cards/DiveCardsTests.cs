using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Cards;
using Corvane.App.DiveTable;
using Corvane.App.Start;
using Corvane.App.Tests.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.TestKit;

namespace Corvane.App.Tests.Cards;

/// <summary>The dive list with its other face.</summary>
public sealed class DiveCardsTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly SelectionState _selection = new();
    private readonly MemoryCache _cache = new(WithProfiles(DivingLife.Of(348)));
    private readonly DiveListRows _rows;
    private readonly DesktopDiveList _list = new();
    private readonly Window _window;

    public DiveCardsTests()
    {
        MachinePorts.MainLoop = new WindowMainLoop();
        _rows = new DiveListRows(_cache, _selection);
        _list.Initialize(_cache, _selection, _rows);
        _window = new Window { Width = 720, Height = 420, Content = _list };
        _window.Show();
        _window.Click(Find<Button>("Face"));
    }

    private DiveFeedWindowController Feed => _list.GetVisualDescendants().OfType<DiveFeedWindowController>().Single();

    /// <summary>Number and look of each card on screen, from the top.</summary>
    private List<(int Number, bool IsChosen)> Shown
    {
        get
        {
            Dispatcher.UIThread.RunJobs();
            return [.. CardsOnScreen.Select(card => (NumberOf(card), card.Classes.Contains("chosen")))];
        }
    }

    private IEnumerable<ListBoxItem> CardsOnScreen
    {
        get
        {
            var list = Feed.FindControl<ListBox>("List")!;
            return list.GetRealizedContainers().Cast<ListBoxItem>().Where(IsWhole).OrderBy(card => card.Bounds.Y);

            bool IsWhole(ListBoxItem card) => card.TranslatePoint(default, list) is { Y: >= 0 and var top } && top + card.Bounds.Height <= list.Bounds.Height + 8;
        }
    }

    public void Dispose()
    {
        _window.Close();
        _rows.Dispose();
        MachinePorts.MainLoop = _formerLoop;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public async Task Each_layout_shows_the_selected_dive_and_is_remembered()
    {
        foreach (var (type, name) in new[] { (DiveCardType.Small, "One line"), (DiveCardType.Medium, "Two lines"), (DiveCardType.Graph, "Cards with profile") })
        {
            ChooseInMenu(name);
            Click(2);
            Assert.Contains((2, true), Shown);
            Assert.Equal((int)type, Preferences.GetInt("DiveListType"));
            await PicturesAreThere();
            Picture.Save(_window, $"dive-cards-{type}".ToLowerInvariant());
        }

        // Beside the profile the texts are drawn, and the buddy is the last.
        using var frame = _window.CaptureRenderedFrame()!;
        Assert.Equal([(1, true), (2, true), (3, false)], CardsOnScreen.Select(card =>
        {
            var texts = card.GetVisualDescendants().OfType<DiveCardTexts>().Single();
            var place = new Rect(0, 75, texts.Bounds.Width, 12).TransformToAABB(texts.TransformToVisual(_window)!.Value);
            return (NumberOf(card), GalleryTests.Pixels(frame, place).Chunk(4).Select(pixel => BitConverter.ToInt32(pixel)).Distinct().Count() > 1);
        }));
    }

    [AvaloniaFact]
    public void A_new_window_with_cards_shows_the_selected_dive()
    {
        ChooseInMenu("Two lines");
        Click(2);
        _window.Press(Key.End);
        var next = new DesktopDiveList();
        next.Initialize(_cache, _selection, _rows);
        _window.Content = next;
        Dispatcher.UIThread.RunJobs();
        Assert.Contains(next.GetVisualDescendants().OfType<ListBoxItem>(), card => card.Classes.Contains("chosen"));
    }

    [AvaloniaFact]
    public void Lower_cards_leave_no_gap_above_them()
    {
        ChooseInMenu("Cards with profile");
        _list.FindControl<TextBox>("Filter")!.Text = "DiveLogHeader.DiveNumber < 7";
        Dispatcher.UIThread.RunJobs();
        Feed.GetVisualDescendants().OfType<ScrollViewer>().First().Offset = new Vector(0, 9_000);
        Dispatcher.UIThread.RunJobs();
        Click(6);
        ChooseInMenu("One line");
        Assert.Equal((1, 0), (Shown[0].Number, CardsOnScreen.First().TranslatePoint(default, Feed.FindControl<ListBox>("List")!)!.Value.Y));
        Assert.Equal((6, true), Shown[^1]);
    }

    [AvaloniaTheory]
    [InlineData("One line", 0)]
    [InlineData("Two lines", 3)]
    public void A_narrow_list_still_says_when_and_where_and_keeps_the_selected_dive_in_view(string layout, int more)
    {
        ChooseInMenu(layout);
        _selection.Select([_rows.Rows.Single(row => row.DiveNumber == 301).Id]);
        Assert.Contains((301, true), Shown);
        _window.Width = 360;
        Assert.Contains((301, true), Shown);
        Picture.Save(_window, $"dive-cards-narrow-{more}");

        var card = CardsOnScreen.Single(card => NumberOf(card) == 301);
        var dive = (DiveCardViewModel)card.DataContext!;
        string[] texts = [.. card.GetVisualDescendants().OfType<TextBlock>().Select(text => text.Text ?? text.Inlines!.Text!)];
        Assert.Equal(["301", dive.ShortDate, dive.Location], texts.Intersect(["301", dive.ShortDate, dive.Location]));
        Assert.Equal(4 + more, texts.Length);
        Assert.Equal(more > 0, texts.Contains("Ann Lee"));

        ChooseInMenu("Dive computer");
        Assert.All(CardsOnScreen, other => Assert.Contains(other.GetVisualDescendants().OfType<TextBlock>(), text => text.Text == ((DiveCardViewModel)other.DataContext!).DiveComputerModelName));
    }

    [AvaloniaFact]
    public void Mouse_and_keys_select_as_in_the_table_which_then_shows_the_same()
    {
        ChooseInMenu("One line");
        Click(3);
        Click(5, RawInputModifiers.Shift);
        Click(7, RawInputModifiers.Control);
        Assert.Equal([3, 4, 5, 7], Shown.Where(card => card.IsChosen).Select(card => card.Number));

        _window.Press(Key.End);
        Assert.Equal((348, true), Shown[^1]);
        _window.Press(Key.PageUp, Key.Up);
        var number = Assert.Single(Shown, card => card.IsChosen).Number;
        Assert.InRange(number, 330, 341);

        _window.Click(Find<Button>("Face"));
        Dispatcher.UIThread.RunJobs();
        var row = Assert.Single(Find<DataGrid>("Table").GetVisualDescendants().OfType<DataGridRow>(), row => row.IsVisible && row.Classes.Contains("chosen"));
        Assert.Equal(number, ((DiveListTableData)row.DataContext!).DiveNumber);
    }

    [AvaloniaFact]
    public void An_order_is_that_of_the_table_and_the_second_press_turns_it_round()
    {
        ChooseInMenu("Max depth", "Max depth ▴");
        Assert.Equal(SettingDefinitions.SORT_SETTINGS.Depth_ASC, Settings.sortSetting);
        var shown = Shown.Select(card => card.Number).ToList();
        Assert.Equal(_rows.Rows.Select(row => row.DiveNumber).SkipWhile(number => number != shown[0]).Take(shown.Count), shown);
        Assert.Equal(_rows.Rows.Max(row => row.Depth), _rows.Rows[0].Depth);
    }

    [AvaloniaFact]
    public void A_new_order_is_seen_from_its_first_dive_on()
    {
        _selection.ClearSelectedDives();
        Feed.GetVisualDescendants().OfType<ScrollViewer>().First().Offset = new Vector(0, 9_000);
        Dispatcher.UIThread.RunJobs();
        ChooseInMenu("Max depth", "Max depth ▴");
        Assert.Equal(_rows.Rows[0].DiveNumber, Shown[0].Number);
    }

    [AvaloniaFact]
    public async Task After_scrolling_and_a_change_of_units_every_card_has_the_profile_of_its_own_dive()
    {
        var scroll = Feed.GetVisualDescendants().OfType<ScrollViewer>().First();
        foreach (var place in new[] { 4_000, 9_000, 300, 20_000, 9_050 })
        {
            scroll.Offset = new Vector(0, place);
            Dispatcher.UIThread.RunJobs();
        }

        var top = Shown[0];
        Settings.SetLengthUnits((int)SettingDefinitions.LengthUnits.Imperial);
        Assert.Equal(top, Shown[0]);
        await PicturesAreThere();
        Assert.All(CardsOnScreen, card => Assert.Equal(HasProfile(NumberOf(card)), GraphOf(card).HasPicture));
    }

    [AvaloniaFact]
    public void The_figures_above_the_cards_follow_the_filter_and_open_the_statistics()
    {
        var asked = 0;
        _list.StatisticsAsked += () => asked++;
        Find<TextBox>("Filter").Text = "ostrea";
        Dispatcher.UIThread.RunJobs();
        Assert.Equal("All your dives for 'ostrea'", Feed.FindControl<TextBlock>("MainTitle")!.Text);
        Assert.StartsWith($"{_rows.Rows.Count}/348", Feed.FindControl<TextBlock>("MainFigures")!.Inlines!.Text, StringComparison.Ordinal);
        _window.Click(Feed.FindControl<Button>("LifetimeStats")!);
        Assert.Equal(1, asked);
    }

    private static bool HasProfile(int number) => number % 3 != 0;

    private static DiveLog[] WithProfiles(DiveLog[] dives)
    {
        var samples = StoredDives.Of(SampleDives.TrimixWreck()).DiveLogSamples;
        dives[3].DiveLogHeader.Mode = 20;
        foreach (var dive in dives.Where(dive => HasProfile(dive.DiveLogHeader.DiveNumber))) dive.DiveLogSamples = samples;
        return dives;
    }

    private static int NumberOf(ListBoxItem card) => ((DiveCardViewModel)card.DataContext!).Row.DiveNumber;

    private static DiveFeedGraphComponent GraphOf(ListBoxItem card) => card.GetVisualDescendants().OfType<DiveFeedGraphComponent>().Single();

    private async Task PicturesAreThere()
    {
        await Patience.Until(() =>
        {
            Dispatcher.UIThread.RunJobs();
            return !Feed.GetVisualDescendants().OfType<DiveFeedGraphComponent>().Any(graph => graph.IsPending);
        });
    }

    private void ChooseInMenu(params string[] entries)
    {
        _window.Click(Find<Button>("CardMenu"));
        Dispatcher.UIThread.RunJobs();
        var menu = TopLevel.GetTopLevel(_window.FocusManager!.GetFocusedElement() as Visual)!;
        foreach (var entry in entries) menu.Click(menu.GetVisualDescendants().OfType<MenuItem>().Single(item => item.Header as string == entry));
        _window.Press(Key.Escape);
        Dispatcher.UIThread.RunJobs();
    }

    private void Click(int number, RawInputModifiers modifiers = RawInputModifiers.None)
    {
        Dispatcher.UIThread.RunJobs();
        var card = CardsOnScreen.Single(card => NumberOf(card) == number);
        var point = card.TranslatePoint(new Rect(card.Bounds.Size).Center, _window)!.Value;
        _window.MouseDown(point, MouseButton.Left, modifiers);
        _window.MouseUp(point, MouseButton.Left, modifiers);
    }

    private T Find<T>(string name) where T : Control => _list.FindControl<T>(name)!;
}
