/*
 * Checks a text field that stands for one or several dives. Show loads their texts, Edit takes
 * what is typed and asks before different texts are replaced, and Commit or the static CommitAll
 * writes; a pending edit is also saved after a delay on the main loop's clock. The buddy field
 * writes through DiveEdits to a MemoryCache, whose Saved list shows each write. ScriptedPorts
 * gives the answers queued beforehand and keeps the questions in Alerts.
 */
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class EditableTextTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedPorts _ports = new();
    private readonly DiveLog _first = Dive("1", "Ines");
    private readonly DiveLog _second = Dive("2", "Tomasz");
    private readonly MemoryCache _cache;
    private readonly EditableText _buddy;

    public EditableTextTests()
    {
        _cache = new MemoryCache(_first, _second);
        _buddy = new EditableText(
            dive => dive.DiveLogDetails.Buddy.Value ?? "",
            (ids, text) => DiveEdits.Apply(_cache, ids, details => details.Buddy, text));
    }

    public void Dispose()
    {
        _ports.Dispose();
        _loop.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void Leaving_a_field_that_the_diver_did_not_change_writes_nothing()
    {
        // Two different texts are shown as an empty one. Committing it untouched must not write
        // that emptiness over both.
        _buddy.Show([_first, _second]);
        _buddy.Commit();
        Assert.Equal(("Ines", "Tomasz", 0), (Buddy(_first), Buddy(_second), _cache.Saved.Count));
    }

    [Fact]
    public void A_typed_text_goes_to_all_dives_shown_and_stamps_those_that_it_changes()
    {
        // Queued before Edit, because the question comes with the typing and not with the commit.
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _buddy.Show([_first, _second]);
        Assert.Equal(("", true), (_buddy.Text, _buddy.AreDifferent));
        _buddy.Edit(" Tomasz ");
        _buddy.Commit();
        Assert.Equal(("Tomasz", "Tomasz"), (Buddy(_first), Buddy(_second)));
        // The spaces are cut off before storing, so the second dive has this text already and only
        // the first is saved.
        Assert.Same(_first.DiveLogDetails, Assert.Single(_cache.Saved));
        Assert.NotEqual(default, _first.DiveLogDetails.Buddy.Timestamp);

        _buddy.Edit("Mia");
        _buddy.Commit();
        // No second question: after the first commit both dives said "Tomasz", so nothing
        // different was left to replace.
        Assert.Equal(("Mia", 1), (Buddy(_second), _ports.Alerts.Count));
    }

    [Fact]
    public void Different_texts_that_the_diver_wants_to_keep_stay()
    {
        // No answer is queued, which counts as a refusal: the typed "M" is not taken.
        _buddy.Show([_first, _second]);
        _buddy.Edit("M");
        Assert.Equal(("", true), (_buddy.Text, _buddy.AreDifferent));
        EditableText.CommitAll();
        _buddy.Show([_first]);
        Assert.Equal(("Ines", "Tomasz", 1, 0), (Buddy(_first), Buddy(_second), _ports.Alerts.Count, _cache.Saved.Count));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(6)]
    public void A_text_that_is_empty_again_has_replaced_nothing_even_if_it_was_saved_meanwhile(int secondsBetween)
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _buddy.Show([_first, _second]);
        _buddy.Edit("Mia");
        _loop.Advance(TimeSpan.FromSeconds(secondsBetween));
        // After 0 seconds the edit is still pending; after 6 the delay has passed and "Mia" is
        // stored. Emptying the field must lead back to the former texts in both cases.
        Assert.Equal(secondsBetween > 0 ? "Mia" : "Tomasz", Buddy(_second));
        _buddy.Show([_first, _second]);
        _buddy.Edit("");
        _buddy.Commit();
        Assert.Equal(("Ines", "Tomasz", 1), (Buddy(_first), Buddy(_second), _ports.Alerts.Count));

        // The diver has left the field, and their consent has ended.
        _buddy.Edit("Mia");
        Assert.Equal(2, _ports.Alerts.Count);
    }

    [Fact]
    public void An_edit_is_written_to_its_own_dives_before_others_are_shown()
    {
        _buddy.Show([_first]);
        _buddy.Edit("Ann");
        _buddy.Show([_second]);
        Assert.Equal(("Ann", "Tomasz", "Tomasz"), (Buddy(_first), Buddy(_second), _buddy.Text));
    }

    [Fact]
    public void A_refresh_of_the_same_dives_leaves_the_text_being_typed()
    {
        _buddy.Show([_first]);
        _buddy.Edit("");
        // An empty text is an edit too, so the refresh must not take it for an untouched field and
        // bring "Ines" back.
        _buddy.Show([_first]);
        Assert.Equal(("", "Ines"), (_buddy.Text, Buddy(_first)));
    }

    [Fact]
    public void While_the_diver_types_the_text_is_saved_once_per_delay()
    {
        _buddy.Show([_first]);
        for (var second = 1; second <= 12; second++)
        {
            _buddy.Edit(new string('x', second));
            _loop.Advance(TimeSpan.FromSeconds(1));
        }

        // Typing does not start the delay anew; otherwise nothing would be saved during these
        // twelve seconds, as a keystroke comes every second.
        Assert.Equal(2, _cache.Saved.Count);
        _buddy.Commit();
        Assert.Equal((3, new string('x', 12)), (_cache.Saved.Count, Buddy(_first)));
    }

    [Fact]
    public void A_text_stays_as_it_was_typed_until_the_diver_leaves_or_another_has_come_in()
    {
        _buddy.Show([_first]);
        _buddy.Edit("Ann ");
        // Stores the trimmed text but does not count as leaving the field, so the space just typed
        // stays on the screen.
        EditableText.CommitAll();
        _buddy.Show([_first]);
        Assert.Equal(("Ann ", "Ann"), (_buddy.Text, Buddy(_first)));
        // Set past the field, as if it came from elsewhere. It differs from what the field stored
        // last, so the next Show takes it over.
        _first.DiveLogDetails.Buddy = new("Ann, Mia");
        _buddy.Show([_first]);
        Assert.Equal("Ann, Mia", _buddy.Text);

        _buddy.Edit("Ann ");
        _buddy.Commit();
        Assert.Equal("Ann", _buddy.Text);
    }

    [Fact]
    public void Who_agreed_to_replace_different_texts_is_asked_about_one_that_has_come_in_since()
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _buddy.Show([_first, _second]);
        _buddy.Edit("Mia");
        EditableText.CommitAll();
        // The consent covered the texts of that moment. This one is new, so the next edit asks
        // again, and without a queued answer it is refused.
        _second.DiveLogDetails.Buddy = new("Mia, Ann");
        _buddy.Show([_first, _second]);
        _buddy.Edit("T");
        Assert.Equal(("Mia, Ann", 2), (Buddy(_second), _ports.Alerts.Count));
    }

    [Fact]
    public void Of_a_text_that_is_too_long_the_beginning_is_shown_and_nothing_is_stored()
    {
        var monstrous = new string('x', 3_000_000);
        _first.DiveLogDetails.Buddy = new(monstrous);
        _buddy.Show([_first]);
        Assert.Equal((true, true), (_buddy.IsCut, _buddy.Text.Length < 2000));
        _buddy.Edit(_buddy.Text + "y");
        _buddy.Commit();
        // The field holds only the beginning, and writing that back would lose the rest. The dive
        // must still have the very same string.
        Assert.Same(monstrous, Buddy(_first));
        _buddy.Show([_second]);
        Assert.False(_buddy.IsCut);
    }

    [Fact]
    public void A_text_that_changes_nothing_does_not_stay()
    {
        // Reading gives "200" whatever is written, like a store for which "200.0" is the same
        // value. The commit must therefore return to the stored form.
        var pressure = new EditableText(_ => "200", (_, _) => { });
        pressure.Show([_first]);
        pressure.Edit("200.0");
        pressure.Commit();
        Assert.Equal("200", pressure.Text);
    }

    [Fact]
    public void A_text_that_cannot_be_stored_says_so_until_it_is_corrected_or_its_dive_goes()
    {
        var written = new List<string>();
        // FindFault returns an empty string for a text that can be stored. The writer only notes
        // what gets past it.
        var pressure = new EditableText(_ => "200", (_, text) => written.Add(text))
        {
            FindFault = text => text == "full" ? "no pressure" : "",
        };
        pressure.Show([_first]);
        pressure.Edit("full");
        pressure.Commit();
        pressure.Show([_first]);
        Assert.Equal(("full", "no pressure"), (pressure.Text, pressure.Fault));

        pressure.Show([_second]);
        Assert.Equal(("200", ""), (pressure.Text, pressure.Fault));
        // The faulty text went when the other dive was shown, so nothing is left to write.
        EditableText.CommitAll();
        Assert.Empty(written);

        pressure.Edit("full");
        pressure.Commit();
        // A text that passes clears the fault while it is typed, before the commit writes it.
        pressure.Edit("210");
        Assert.Equal("", pressure.Fault);
        pressure.Commit();
        Assert.Equal(["210"], written);
    }

    private static string? Buddy(DiveLog dive) => dive.DiveLogDetails.Buddy.Value;

    private static DiveLog Dive(string id, string buddy) => new() { DiveID = id, DiveLogDetails = new DiveLogDetails(id) { Buddy = new XMLNode(buddy) } };
}
