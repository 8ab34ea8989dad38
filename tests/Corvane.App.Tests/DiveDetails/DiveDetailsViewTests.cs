using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.LogicalTree;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveDetails;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveDetails;

public sealed class DiveDetailsViewTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly DiveLog _first = Named(StoredDives.Of(SampleDives.TrimixWreck()), "Ines, Tomasz");
    private readonly DiveLog _second = Named(StoredDives.Of(SampleDives.RebreatherWall()), "Ann Lee");
    private readonly MemoryCache _cache;
    private readonly DiveDetailsView _view = new();
    private readonly Window _window;

    public DiveDetailsViewTests()
    {
        _cache = new MemoryCache(_first, _second);
        _view.Connect(new DetailServices(_cache, new Suggestions(_cache)));
        _window = new Window { Width = 620, Height = 420, Content = new Border { Classes = { "panel" }, Child = _view } };
        _window.Show();
    }

    public void Dispose()
    {
        _window.Close();
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void Pictures()
    {
        _view.HideDisplay();
        Picture.Save(_window, "details-none");
        _view.DisplayDives([_first]);
        var tabs = _view.FindControl<TabControl>("Tabs")!;
        for (var i = 0; i < tabs.ItemCount; i++)
        {
            tabs.SelectedIndex = i;
            Dispatcher.UIThread.RunJobs();
            Picture.Save(_window, $"details-{i}");
        }
    }

    [AvaloniaFact]
    public void Going_through_every_field_of_two_dives_changes_neither()
    {
        _view.DisplayDives([_first, _second]);
        var tabs = _view.FindControl<TabControl>("Tabs")!;
        for (var i = 0; i < tabs.ItemCount; i++)
        {
            tabs.SelectedIndex = i;
            for (var stop = 0; stop < 20; stop++) _window.Press(Key.Tab);
        }

        _view.HideDisplay();
        Assert.Empty(_cache.Saved);
    }

    [AvaloniaFact]
    public void A_typed_name_goes_to_both_dives_and_before_others_are_shown()
    {
        _view.DisplayDives([_first, _second]);
        var buddy = Field(nameof(DiveLogDetails.Buddy));
        buddy.Focus();
        buddy.SelectAll();
        _window.KeyTextInput("Mia");
        _view.DisplayDives([_second]);
        Assert.Equal(("Mia", "Mia"), (_first.DiveLogDetails.Buddy.Value, _second.DiveLogDetails.Buddy.Value));
    }

    [AvaloniaFact]
    public async Task Earlier_texts_are_offered_and_taken_with_the_keyboard()
    {
        await Task.Delay(500);
        _view.DisplayDives([_second]);
        var buddy = Field(nameof(DiveLogDetails.Buddy));
        buddy.Focus();
        buddy.SelectAll();
        _window.KeyTextInput("tom");
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, "details-suggestions");
        _window.Press(Key.Down, Key.Enter);
        Assert.Equal("Ines, Tomasz", _second.DiveLogDetails.Buddy.Value);

        buddy.SelectAll();
        _window.KeyTextInput("ann");
        _window.Press(Key.Down, Key.Escape);
        Assert.Equal("ann", buddy.Text);
    }

    [AvaloniaFact]
    public async Task A_suggestion_is_taken_with_the_mouse_and_the_list_goes()
    {
        _first.DiveLogDetails.Buddy = new XMLNode("Ann Berg") { Timestamp = DateTime.UtcNow };
        await Task.Delay(500);
        _second.DiveLogDetails.Buddy = new XMLNode("");
        _view.DisplayDives([_second]);
        var buddy = Field(nameof(DiveLogDetails.Buddy));
        _window.Click(buddy);
        _window.Click(Suggestions().First());
        Assert.Equal(("Ann Berg", 8), (_second.DiveLogDetails.Buddy.Value, buddy.CaretIndex));
        Assert.Empty(Suggestions());

        IEnumerable<ListBoxItem> Suggestions() => _window.GetVisualDescendants().OfType<ListBoxItem>();
    }

    [AvaloniaFact]
    public async Task Looking_through_suggestions_and_leaving_them_writes_nothing()
    {
        await Task.Delay(500);
        _first.DiveLogDetails.Buddy = new XMLNode("");
        _view.DisplayDives([_first, _second]);
        Field(nameof(DiveLogDetails.Buddy)).Focus();
        _window.Press(Key.Down, Key.Escape, Key.Tab);
        Assert.Empty(_cache.Saved);
    }

    [AvaloniaFact]
    public void The_wheel_scrolls_past_a_choice_and_leaves_it()
    {
        Show(tab: 1, _first);
        var weather = Choice(nameof(DiveLogDetails.Weather));
        weather.Focus();
        _window.MouseWheel(weather.TranslatePoint(new Point(20, 10), _window)!.Value, new Vector(0, -1));
        Dispatcher.UIThread.RunJobs();
        Assert.Empty(_cache.Saved);
    }

    [AvaloniaFact]
    public void A_choice_is_found_by_the_beginning_of_its_name()
    {
        Show(tab: 1, _first);
        Choice(nameof(DiveLogDetails.Weather)).Focus();
        _window.KeyTextInput("r");
        Assert.Equal("Rainy", _first.DiveLogDetails.Weather.Value);
    }

    [AvaloniaTheory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_first_dives_choice_can_be_given_to_all(bool byKeyboard)
    {
        _first.DiveLogDetails.Weather = new XMLNode("Sunny");
        Show(tab: 1, _first, _second);
        var weather = Choice(nameof(DiveLogDetails.Weather));
        _window.Click(weather);
        var sunny = weather.ContainerFromIndex(1)!;
        if (byKeyboard) _window.Press(Key.Enter);
        else TopLevel.GetTopLevel(sunny)!.Click(sunny);
        Assert.Equal("Sunny", _second.DiveLogDetails.Weather.Value);
    }

    [AvaloniaFact]
    public void An_added_tank_takes_one_pressure_after_the_other()
    {
        Show(tab: 3, _first);
        var tanks = _view.GetVisualDescendants().OfType<TankPanel>().Count();
        _window.Click(_view.GetVisualDescendants().OfType<Button>().Single(button => button.Name == "AddTank"));
        _window.KeyTextInput("200");
        _window.Press(Key.Tab);
        Assert.Single(_cache.Saved);

        Show(tab: 3, _first);
        _window.KeyTextInput("50");
        _window.Press(Key.Tab);
        Assert.Equal((2, tanks + 1), (_cache.Saved.Count, _view.GetVisualDescendants().OfType<TankPanel>().Count()));
    }

    [AvaloniaFact]
    public void A_day_is_looked_for_with_the_arrow_keys_and_taken_with_enter()
    {
        Show(tab: 0, _first);
        var start = _first.DiveLogDetails.DiveDate;
        _view.GetVisualDescendants().OfType<Button>().Single(button => button.Name == "DateButton").Focus();
        _window.Press(Key.Enter, Key.Right, Key.Right);
        Assert.Empty(_cache.Saved);
        _window.Press(Key.Enter);
        Assert.Equal(start.AddDays(2), _first.DiveLogDetails.DiveDate);
    }

    private void Show(int tab, params DiveLog[] dives)
    {
        _view.DisplayDives(dives);
        _view.FindControl<TabControl>("Tabs")!.SelectedIndex = tab;
        Dispatcher.UIThread.RunJobs();
    }

    private DetailText Field(string name) => _view.GetLogicalDescendants().OfType<DetailText>().First(field => field.Field == name);

    private DetailChoice Choice(string name) => _view.GetLogicalDescendants().OfType<DetailChoice>().First(choice => choice.Field == name);

    private static DiveLog Named(DiveLog dive, string buddy)
    {
        dive.DiveLogDetails.Buddy = new XMLNode(buddy);
        dive.DiveLogDetails.Location = new XMLNode("North Bay");
        dive.DiveLogDetails.Site = new XMLNode("Anvil Wall");
        dive.DiveLogDetails.Notes = new XMLNode("Down the chimney at the second ledge, thermocline at 34 m. Two eagle rays passed under us at the first switch.");
        return dive;
    }
}
