namespace Corvane.LogBook.Details;

/// <summary>
/// What the diver has done to a text since it was shown, to be taken back step by step: a word, a deletion, a paste, a suggestion. The
/// first step is what the dives had, each its own text. It stands as none, and is never dropped.
/// </summary>
/// <param name="first">The dives' own texts.</param>
internal sealed class TextSteps(IReadOnlyList<(string Id, string Text)> first)
{
    /// <summary>Limits the letters of all steps, not their number, since a single text may have 100,000.</summary>
    private const int MostLetters = 5_000_000;

    private readonly List<string?> _steps = [null];
    private int _now;

    /// <summary>The last change, and where it left the cursor. A further one of the same kind there belongs to the same step.</summary>
    private (Kind Kind, int Cursor) _last;

    private enum Kind
    {
        None,
        Typing,
        Deletion,
        Suggestion,
        Other,
    }

    public IReadOnlyList<(string Id, string Text)> First => first;

    public bool AreFirstDifferent { get; } = first.Any(dive => dive.Text.Trim() != first[0].Text.Trim());

    /// <summary>What a field shows for them.</summary>
    public string FirstText => first.Count == 0 || AreFirstDifferent ? "" : first[0].Text;

    public string? Now => _steps[_now];

    /// <summary>Goes back or forth, and answers whether there was a step.</summary>
    public bool Go(int steps)
    {
        if (_now + steps < 0 || _now + steps >= _steps.Count) return false;
        _now += steps;
        _last = default;
        return true;
    }

    /// <param name="change">How the text in the field has changed.</param>
    /// <param name="step">The new text, or none if the dives have again what they had.</param>
    public void Add(TextChange change, string text, string? step, bool isSuggestion)
    {
        if (step == Now) return;
        _steps.RemoveRange(_now + 1, _steps.Count - _now - 1);
        if (GoesOn(change, text, isSuggestion)) _steps[^1] = step;
        else _steps.Add(step);
        while (_steps.Count > 2 && _steps.Sum(kept => kept?.Length ?? 0) > MostLetters) _steps.RemoveAt(1);
        _now = _steps.Count - 1;
        // After a look at suggestions the diver may be back at their own text.
        if (_now == 0 || _steps[^2] != step) return;
        _steps.RemoveAt(_now);
        Go(-1);
    }

    /// <summary>Puts a text that the diver hasn't seen one step back.</summary>
    public void AddBefore(string text)
    {
        if (_steps.Exists(step => (step ?? FirstText).Trim() == text.Trim())) return;
        // Nothing stands before the first step, so it stands once more behind the text.
        if (_now == 0) _steps.Insert(++_now, FirstText);
        _steps.Insert(_now++, text);
    }

    private bool GoesOn(TextChange change, string text, bool isSuggestion)
    {
        var (last, cursor) = _last;
        // Some letters take two places.
        var kind = isSuggestion ? Kind.Suggestion : change.Added == 0 ? Kind.Deletion : change.Added <= 2 ? Kind.Typing : Kind.Other;
        _last = (kind, change.End);
        return last == kind && kind switch
        {
            Kind.Suggestion => true,
            Kind.Deletion => cursor == change.Start || cursor == change.Start + change.Removed,
            Kind.Typing => cursor == change.Start && change.Removed == 0 && !BeginsWord(text, change.Start),
            _ => false,
        };
    }

    private static bool BeginsWord(string text, int place) => place > 0 && char.IsWhiteSpace(text[place - 1]) && !char.IsWhiteSpace(text[place]);
}
