using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class EditableTextUndoTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedPorts _ports = new();
    private readonly DiveLog _first = Dive("1", "Old note");
    private readonly DiveLog _second = Dive("2", "Another");
    private readonly EditableText _notes;
    private string _unit = "bar";

    public EditableTextUndoTests()
    {
        var cache = new MemoryCache(_first, _second);
        _notes = new EditableText(
            dive => dive.DiveLogDetails.Notes.Value ?? "",
            (ids, text) => DiveEdits.Apply(cache, ids, details => details.Notes, text))
        {
            Unit = () => _unit,
        };
    }

    public void Dispose()
    {
        _ports.Dispose();
        _loop.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void Words_deletions_pastes_and_suggestions_are_taken_back_one_by_one_and_come_again()
    {
        _notes.Show([_first]);
        _notes.Edit("");
        Type("Two mantas");
        foreach (var length in new[] { 9, 8, 7, 6, 5, 4 }) _notes.Edit(_notes.Text[..length]);
        _notes.Edit("Two turtles, a ray");
        _notes.Edit("Two rays", isSuggestion: true);
        _notes.Edit("Two eels", isSuggestion: true);
        string[] steps = ["Two turtles, a ray", "Two ", "Two mantas", "Two ", "", "Old note", "Old note"];
        Assert.Equal(steps, steps.Select(_ => Go(_notes.Undo)));
        Assert.Equal(["", "Two ", "Two mantas", "Two ", "Two turtles, a ray", "Two eels", "Two eels"], steps.Select(_ => Go(_notes.Redo)));
    }

    [Fact]
    public void A_look_at_suggestions_is_no_step()
    {
        _notes.Show([_first]);
        Type("!");
        _notes.Edit("Another", isSuggestion: true);
        _notes.Edit("Old note!", isSuggestion: true);
        Assert.Equal("Old note", Go(_notes.Undo));
    }

    [Fact]
    public void Saving_and_leaving_end_nothing_and_every_dive_gets_its_own_text_again()
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _notes.Show([_first, _second]);
        Type("Two mantas ");
        _loop.Advance(TimeSpan.FromMinutes(1));
        _notes.Show([_first, _second]);
        _notes.Commit();
        Assert.Equal(("Two mantas", "Two mantas"), Stored);

        Go(_notes.Undo);
        Go(_notes.Undo);
        _notes.Commit();
        Assert.Equal((("Old note", "Another"), "", true), (Stored, _notes.Text, _notes.AreDifferent));
        Go(_notes.Redo);
        Go(_notes.Redo);
        _notes.Commit();
        Assert.Equal((("Two mantas", "Two mantas"), 1), (Stored, _ports.Alerts.Count));
    }

    [Fact]
    public void Whoever_types_where_different_texts_have_come_back_is_asked_again()
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _notes.Show([_first, _second]);
        Type("Two");
        _notes.Commit();
        Go(_notes.Undo);
        Type("T");
        Assert.Equal((("Old note", "Another"), "", 2), (Stored, _notes.Text, _ports.Alerts.Count));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_text_that_changes_without_the_diver_ends_the_steps(bool isByUnit)
    {
        _notes.Show([_first]);
        _notes.Edit("200");
        _notes.Edit("");
        _notes.Commit();
        if (isByUnit) _unit = "psi";
        else _first.DiveLogDetails.Notes = new("From the cloud");
        _notes.Show([_first]);
        Assert.Equal(isByUnit ? "" : "From the cloud", Go(_notes.Undo));
        _notes.Show([_second]);
        Assert.Equal("Another", Go(_notes.Undo));
    }

    [Fact]
    public void What_came_from_elsewhere_while_the_diver_was_typing_is_what_undo_goes_back_to()
    {
        _notes.Show([_first]);
        Type("!");
        _first.DiveLogDetails.Notes = new("From the cloud");
        _notes.Show([_first]);
        Assert.Equal("From the cloud", Go(_notes.Undo));
        Assert.Equal("Old note!", Go(_notes.Redo));
    }

    [Fact]
    public void What_the_diver_typed_comes_back_when_a_later_text_of_others_has_taken_its_place()
    {
        _notes.Show([_first]);
        Type("!");
        _notes.Commit();
        _first.DiveLogDetails.Notes = new("Theirs");
        _notes.Show([_first]);
        Assert.Equal(("Old note!", "Theirs"), (Go(_notes.Undo), Go(_notes.Redo)));
    }

    /// <summary>The diver's text is the later one and stays stored. It was saved while they typed, or is still to be.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Undo_leads_to_what_others_wrote_while_the_diver_was_typing(bool isSaved)
    {
        _notes.Show([_first]);
        Type(" of mine");
        if (isSaved) _loop.Advance(TimeSpan.FromMinutes(1));
        EditableText.Remember([new("1") { Notes = new("Theirs") }, new("2") { Notes = new("Another's") }]);
        _notes.Show([_first]);
        Type(" now");
        Assert.Equal(["Old note of mine ", "Theirs", "Old note of ", "Old note"], new[] { 1, 2, 3, 4 }.Select(_ => Go(_notes.Undo)));
    }

    [Fact]
    public void Undo_leads_to_what_others_wrote_also_where_the_diver_has_taken_all_back()
    {
        _notes.Show([_first]);
        Type("!");
        Go(_notes.Undo);
        _notes.Commit();
        EditableText.Remember([new("1") { Notes = new("Theirs") }]);
        Assert.Equal(("Theirs", "Old note"), (Go(_notes.Undo), Go(_notes.Redo)));
    }

    [Fact]
    public void The_first_step_of_a_long_text_is_never_dropped()
    {
        var old = new string('x', 90_000);
        _first.DiveLogDetails.Notes = new(old);
        _notes.Show([_first]);
        Type(string.Concat(Enumerable.Repeat(" y", 100)));
        var steps = 0;
        while (_notes.Text != old && steps < 100)
        {
            _notes.Undo();
            steps++;
        }

        Assert.InRange(steps, 50, 60);
        Assert.Equal(old, _notes.Text);
    }

    [Fact]
    public void A_note_that_a_too_long_paste_has_replaced_comes_back_and_can_be_edited()
    {
        _notes.Show([_first]);
        _notes.Edit(new string('x', EditableText.LongestText + 1));
        _notes.Commit();
        Assert.True(_notes.IsCut);
        Assert.Equal(("Old note", false), (Go(_notes.Undo), _notes.IsCut));
    }

    private (string?, string?) Stored => (_first.DiveLogDetails.Notes.Value, _second.DiveLogDetails.Notes.Value);

    private void Type(string letters)
    {
        foreach (var letter in letters) _notes.Edit(_notes.Text + letter);
    }

    private string Go(Action step)
    {
        step();
        return _notes.Text;
    }

    private static DiveLog Dive(string id, string notes) => new() { DiveID = id, DiveLogDetails = new DiveLogDetails(id) { Notes = new XMLNode(notes) } };
}
