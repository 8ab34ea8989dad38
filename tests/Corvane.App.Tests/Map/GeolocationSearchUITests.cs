/*
 * Tests the search field for places with a headless window and a main loop whose time the test
 * moves on itself. The class is its own source of places: it hands itself to LocationDataSearch
 * and answers with two fixed sites, while the sites taken from the list are collected in _chosen.
 * Typing is followed by Settle, without which the delayed search would not have run and no rows
 * would be there to check.
 */
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Map;
using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;

namespace Corvane.App.Tests.Map;

public sealed class GeolocationSearchUITests : IDisposable, IWantAGeolocation
{
    private static readonly GeolocationSite Den = new() { UniqueId = "1", Name = "<b>Devil's Den 100%</b>" };

    private readonly PumpedMainLoop _loop = new();
    private readonly GeolocationSearchUI _search = new();
    private readonly Window _window;
    private readonly List<GeolocationSite> _chosen = [];

    public GeolocationSearchUITests()
    {
        _search.Init(new LocationDataSearch(null, this), _chosen.Add);
        // The coloured border lies behind the search and gives a click elsewhere something to hit,
        // since a control without a background receives no pointer input.
        _window = new Window { Width = 600, Height = 400, Content = new Panel { Children = { new Border { Background = Avalonia.Media.Brushes.Navy }, _search } } };
        _window.Show();
        _search.FindControl<TextBox>("SearchText")!.Focus();
    }

    private string? Text => _search.FindControl<TextBox>("SearchText")!.Text;

    private IEnumerable<string?> Rows
        => _search.FindControl<ListBox>("Results")!.GetVisualDescendants().OfType<TextBlock>().Where(text => text.IsEffectivelyVisible).Select(text => text.Text);

    public void Dispose()
    {
        _window.Close();
        _loop.Dispose();
    }

    [AvaloniaFact]
    public void A_dive_site_is_found_while_typing_and_taken_with_the_keyboard()
    {
        Type("den");
        Assert.Equal(["<b>Devil's Den 100%</b>", "Another den"], Rows);
        // No row is marked after typing: the first Down goes to the first row, the second to
        // \"Another den\".
        _window.Press(Key.Down);
        _window.Press(Key.Down);
        _window.Press(Key.Enter);
        Settle();
        Assert.Equal(("Another den", "Another den"), (_chosen.Single().Name, Text));
        // The name that stands there now is not looked for.
        Assert.False(_search.HasMenuOpen);
    }

    [AvaloniaFact]
    public void A_click_takes_a_row_and_one_elsewhere_closes_the_list()
    {
        Type("den");
        _window.Click(_search.FindControl<ListBox>("Results")!.ContainerFromIndex(0)!);
        Settle();
        Assert.Equal((Den, Den.Name), (_chosen.Single(), Text));

        Type("den");
        _window.Click(new Avalonia.Point(300, 390));
        Settle();
        // The count is still 1 from the first half, so closing the list has taken nothing. The
        // typed text remains, and a click into the field opens the list again.
        Assert.Equal((false, 1), (_search.HasMenuOpen, _chosen.Count));
        _window.Click(_search.FindControl<TextBox>("SearchText")!);
        Settle();
        Assert.True(_search.HasMenuOpen);
    }

    [AvaloniaFact]
    public void A_name_that_was_filled_in_is_marked_at_the_first_click_and_not_searched_for()
    {
        _search.PopulateSearchBarWithInfo("Sharm El Sheikh");
        _window.Click(_search.FindControl<TextBox>("SearchText")!);
        Settle();
        Assert.False(_search.HasMenuOpen);
        Type("den");
        // The first click marked the whole filled-in name, so typing replaces it instead of adding
        // to it.
        Assert.Equal(("den", true), (Text, _search.HasMenuOpen));

        _search.PopulateSearchBarWithInfo("Sharm El Sheikh");
        _window.Click(_search.FindControl<TextBox>("SearchText")!);
        _window.Click(_search.FindControl<TextBox>("SearchText")!);
        // End puts the caret behind the name with nothing marked, so the text that follows is
        // appended.
        _window.Press(Key.End);
        Type(" Bay");
        Assert.Equal("Sharm El Sheikh Bay", Text);
    }

    /// <summary>
    /// Both sites are returned whatever the name is, the task being complete already.
    /// </summary>
    public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode)
        => Task.FromResult<IReadOnlyList<GeolocationSite>>([Den, new() { UniqueId = "2", Name = "Another den" }]);

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode) => Task.FromResult<IReadOnlyList<GeolocationSite>>([]);

    private void Type(string text)
    {
        _window.KeyTextInput(text);
        Settle();
    }

    private void Settle()
    {
        Dispatcher.UIThread.RunJobs();
        // The search waits a little after typing. Jobs run before this so that the text has
        // arrived, and after it so that the rows are shown.
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        Dispatcher.UIThread.RunJobs();
    }
}
