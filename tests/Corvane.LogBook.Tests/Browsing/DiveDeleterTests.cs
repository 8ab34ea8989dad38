/*
 * Runs DiveDeleter.ShowDeleteDialog against a cache of three dives, a, b and c, numbered 1 to 3.
 * An answer queued in the scripted ports before the call plays the diver's choice. Afterwards the
 * tests read the recorded alert, the dives left in the cache and the count of confirm actions.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class DiveDeleterTests : IDisposable
{
    private readonly ScriptedPorts _ports = new();
    private readonly MemoryCache _cache = new([.. "abc".Select((id, i) => new DiveLog { DiveID = $"{id}", DiveLogHeader = new() { DiveNumber = i + 1 } })]);
    private readonly SelectionState _selection = new();
    private readonly DiveDeleter _deleter;
    private int _confirmed;

    public DiveDeleterTests()
    {
        _deleter = new DiveDeleter(_cache, _selection);
        _deleter.SetConfirmAction(() => _confirmed++);
    }

    private string DivesLeft => string.Concat(_cache.GetDiveLogList().Select(dive => dive.DiveID));

    public void Dispose() => _ports.Dispose();

    /// <summary>
    /// The id x is selected but not in the cache, so it counts as no dive. A single dive is named
    /// by its number, several by their count: ac asks about 2 dives and leaves b.
    /// </summary>
    [Theory]
    [InlineData("", "No dive selected", "abc")]
    [InlineData("x", "No dive selected", "abc")]
    [InlineData("a", "Delete dive 1?", "bc")]
    [InlineData("ac", "Delete 2 dives?", "b")]
    public async Task The_question_names_the_dives_and_yes_deletes_them(string selected, string title, string left)
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _selection.Select(selected.Select(id => $"{id}"));

        await _deleter.ShowDeleteDialog(default);

        Assert.Equal(title, LocalizeHelper.Get(Assert.Single(_ports.Alerts).Title));
        Assert.Equal(left, DivesLeft);
        // The confirm action runs once per deletion and not once per dive: ac removes two dives
        // and still counts 1.
        Assert.Equal(left == "abc" ? 0 : 1, _confirmed);
    }

    [Theory]
    [InlineData("abc", "The filter hides 2 of them. ")]
    [InlineData("a", "The filter hides this dive. ")]
    [InlineData("b", "")]
    public async Task The_question_tells_of_dives_that_the_filter_hides(string selected, string hint)
    {
        _selection.Select(selected.Select(id => $"{id}"));
        // Lets b through alone, so with abc selected the hint counts a and c as hidden.
        await _selection.SetCurrentFilter("DiveLogHeader.DiveNumber = 2");

        await _deleter.ShowDeleteDialog(default);

        Assert.Equal($"{hint}Are you sure? This cannot be undone.", Assert.Single(_ports.Alerts).Text);
    }

    [Fact]
    public async Task Cancelling_leaves_the_dives_and_the_selection()
    {
        _ports.Answers.Enqueue(AlertAnswer.Dismissed);
        _selection.Select(["b"]);

        await _deleter.ShowDeleteDialog(default);

        Assert.Equal("abc", DivesLeft);
        Assert.Equal(["b"], _selection.SelectedDives);
        Assert.Equal(0, _confirmed);
    }

    [Fact]
    public async Task After_the_log_book_was_closed_a_yes_deletes_nothing()
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _selection.Select(["b"]);

        // The token is cancelled before the call, so even the queued yes must change neither the
        // cache nor the count.
        await _deleter.ShowDeleteDialog(new(canceled: true));

        Assert.Equal(("abc", 0), (DivesLeft, _confirmed));
    }
}
