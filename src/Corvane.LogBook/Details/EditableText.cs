using Corvane.Dives;

namespace Corvane.LogBook.Details;

/// <summary>
/// One text field of the detail panels. An edit belongs to the dives that were shown when it began: it is written while
/// the diver types, when they leave the field, and at the latest before the field shows other dives. Without a change by
/// the diver nothing is ever written, and different texts of several dives are replaced only after a question.
/// </summary>
/// <param name="textOf">The text of one dive.</param>
/// <param name="write">Writes the text into the dives with these keys.</param>
public sealed class EditableText(Func<DiveLog, string> textOf, Action<IReadOnlyList<string>, string> write)
{
    /// <summary>The longest text that can be edited. In a longer one, every typed letter would take too long.</summary>
    public const int LongestText = 100_000;

    /// <summary>
    /// How many letters of a longer text are shown. They are few, so that the reason why it can't be edited stays in view.
    /// </summary>
    private const int LettersOfLonger = 1000;

    /// <summary>Those in which the diver has changed the text of the dives shown.</summary>
    private static readonly HashSet<EditableText> Open = [];

    private IReadOnlyList<DiveLog> _dives = [];
    private IReadOnlyList<string> _shown = [];
    private IReadOnlyList<string>? _edited;

    /// <summary>The dives for which the diver is being asked whether their different texts are to be replaced.</summary>
    private IReadOnlyList<string>? _asked;

    /// <summary>Whether the diver has agreed to replace the different texts. That ends when the field is left.</summary>
    private bool _mayReplace;

    /// <summary>The texts of the dives as they were last stored, and their unit.</summary>
    private (string Unit, IReadOnlyList<(string Id, string Text)> Texts) _stored = ("", []);

    private TextSteps _steps = new([]);
    private bool _isSavePending;

    /// <summary>The text or its state has changed, but not by the diver's typing.</summary>
    public event Action? Changed;

    /// <summary>Empty when the dives have different texts.</summary>
    public string Text { get; private set; } = "";

    public bool AreDifferent { get; private set; }

    /// <summary>Whether this is only the beginning of a text that is too long. It can't be edited, or the rest would be lost.</summary>
    public bool IsCut { get; private set; }

    /// <summary>Whether the diver can't write here.</summary>
    public bool IsReadOnly => IsCut || !DiveEdits.MayEdit(_dives);

    /// <summary>Whether the diver is being asked if the different texts may be replaced.</summary>
    public bool IsAsking => _asked is not null;

    /// <summary>Why the text was not stored, as a term. The dives keep their old one until the diver corrects this or clears it.</summary>
    public string Fault { get; private set; } = "";

    /// <summary>What keeps a text from being stored, as a term; empty for a text that is in order.</summary>
    public Func<string, string> FindFault { get; init; } = _ => "";

    /// <summary>The unit of a number. With another one, what was typed before means something else.</summary>
    public Func<string> Unit { get; init; } = () => "";

    /// <summary>Saves every edit that was begun, before the application ends or another account is opened. The diver may type on.</summary>
    public static void CommitAll()
    {
        foreach (var text in Open.ToList()) text.Save();
    }

    /// <summary>The dives about which the diver has typed something since they are shown.</summary>
    public static IReadOnlyCollection<string> FindTyped() => [.. Open.SelectMany(text => text._shown).Distinct()];

    /// <summary>Saves only the edits that concern one of these dives.</summary>
    public static void CommitAbout(IReadOnlyCollection<string> diveIds)
    {
        foreach (var text in Open.Where(text => text._edited?.Any(diveIds.Contains) == true).ToList()) text.Save();
    }

    /// <summary>
    /// Lets undo lead to what others have written about dives while the diver was typing. Of two texts the later edit is stored, so theirs
    /// may be seen nowhere else.
    /// </summary>
    public static void Remember(IReadOnlyCollection<DiveLogDetails> sent)
    {
        foreach (var text in Open) text.RememberOne(sent);
    }

    /// <summary>
    /// Shows these dives. The same dives again only bring what has changed without the diver, and never into a text that is still to be
    /// saved. Answers whether they are the same.
    /// </summary>
    public bool Show(IReadOnlyList<DiveLog> dives)
    {
        IReadOnlyList<string> ids = [.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        var isRefresh = ids.SequenceEqual(_shown);
        if (!isRefresh)
        {
            Commit();
            // A text that could not be stored belongs to the former dives, and is dropped with them.
            _edited = null;
            Open.Remove(this);
            (_shown, _asked, Fault) = (ids, null, "");
        }

        _dives = dives;
        Refresh(showsStored: false);
        return isRefresh;
    }

    /// <summary>To be called when the diver has typed, or looks at a suggestion.</summary>
    public void Edit(string text, bool isSuggestion = false)
    {
        if (text == Text || IsReadOnly) return;
        var change = TextChange.Between(Text, text);
        Text = text;
        if (Fault.Length > 0)
        {
            Fault = "";
            Changed.Raise();
        }

        if (!AreDifferent || _mayReplace) BeginEdit(change, isSuggestion);
        else if (_asked is null) _ = AskToReplace();
    }

    /// <summary>Takes the last word, deletion, paste or suggestion back, at last to what the dives had when they were shown.</summary>
    public void Undo() => Go(-1);

    public void Redo() => Go(1);

    /// <summary>To be called when the diver has left the field, or ended the edit in it.</summary>
    public void Commit()
    {
        Save();
        _mayReplace = false;
        // What is stored may be written differently: "200" for "200.0".
        Refresh(showsStored: true);
    }

    /// <summary>
    /// Asks whether the different texts may be replaced. What was typed counts only after the answer: the question takes the keyboard
    /// from the field, and leaving a field saves its edit.
    /// </summary>
    private async Task AskToReplace()
    {
        var dives = _asked = _shown;
        var mayReplace = await DiveEdits.MayReplaceDifferent(dives.Count);
        if (_asked != dives) return;
        _asked = null;
        if (mayReplace)
        {
            _mayReplace = true;
            BeginEdit(TextChange.Between("", Text), isSuggestion: false);
        }
        else
        {
            Refresh(showsStored: true);
        }
    }

    /// <param name="showsStored">False to leave a text as the diver has typed it, who may type on behind a blank, unless it has changed without them.</param>
    private void Refresh(bool showsStored)
    {
        var isDivers = FollowStored();
        if (_edited is not null || _asked is not null) return;
        var text = _stored.Texts.Count > 0 ? _stored.Texts[0].Text : "";
        AreDifferent = _stored.Texts.Any(dive => dive.Text.Trim() != text.Trim());
        if (showsStored || !isDivers)
        {
            IsCut = !AreDifferent && text.Length > LongestText;
            Text = AreDifferent ? "" : IsCut ? DisplayText.Shorten(text, LettersOfLonger) : text;
        }

        Changed.Raise();
    }

    /// <summary>
    /// Other dives begin new steps, and so does a text that has changed without the diver. Of what it replaced only the diver's own words
    /// come back, which nobody else may have seen. Answers whether only the diver has changed it.
    /// </summary>
    private bool FollowStored()
    {
        var former = _stored;
        _stored = Read();
        var isDivers = former.Unit == _stored.Unit && former.Texts.Count == _stored.Texts.Count && former.Texts.Zip(_stored.Texts).All(text
            => text.First == text.Second || (text.First.Id == text.Second.Id && text.Second.Text == Text.Trim()));
        if (isDivers) return true;
        var lost = former.Unit == _stored.Unit && former.Texts is [var one] && _stored.Texts is [var other] && one.Id == other.Id ? _steps.Now : null;
        _steps = new(_stored.Texts);
        if (_edited is null)
        {
            _mayReplace = false;
            if (!string.IsNullOrEmpty(lost)) _steps.AddBefore(lost);
        }
        else if (Text.Trim() != _steps.FirstText.Trim())
        {
            AddStep(default, isSuggestion: false);
        }

        return false;
    }

    private void RememberOne(IEnumerable<DiveLogDetails> sent)
    {
        // One dive's text is none for several.
        if (_dives is not [var dive] || sent.FirstOrDefault(details => details.DiveID == _shown[0]) is not { } details) return;
        _steps.AddBefore(textOf(new() { DiveLogHeader = dive.DiveLogHeader, DiveLogDetails = details }));
    }

    private (string Unit, IReadOnlyList<(string Id, string Text)> Texts) Read() => (Unit(), [.. _shown.Zip(_dives, (id, dive) => (id, textOf(dive)))]);

    private void Go(int steps)
    {
        if (IsAsking || !DiveEdits.MayEdit(_dives) || !_steps.Go(steps)) return;
        AreDifferent = _steps.Now is null && _steps.AreFirstDifferent;
        (Text, IsCut, Fault) = (_steps.Now ?? _steps.FirstText, false, "");
        BeginEdit();
        // What is typed next may replace them only after a question.
        if (AreDifferent) Save();
        Changed.Raise();
    }

    private void BeginEdit(TextChange change, bool isSuggestion)
    {
        AddStep(change, isSuggestion);
        BeginEdit();
    }

    /// <summary>
    /// If the diver has emptied the field again after they agreed to replace different texts, the dives get back what they had, since a
    /// part of the new text may have been saved meanwhile.
    /// </summary>
    private void AddStep(TextChange change, bool isSuggestion)
    {
        var isFirst = Text.Trim() == _steps.FirstText.Trim() && (_mayReplace || !_steps.AreFirstDifferent);
        _steps.Add(change, Text, isFirst ? null : Text, isSuggestion);
    }

    private void BeginEdit()
    {
        _edited ??= _shown;
        Open.Add(this);
        if (!_isSavePending && DiveEdits.SaveDelay is { } delay) _ = SaveAfter(delay);
    }

    private void Save()
    {
        if (_edited is not { } dives) return;
        Fault = FindFault(Text);
        if (Fault.Length > 0)
        {
            Changed.Raise();
            return;
        }

        _edited = null;
        Write(dives);
    }

    private void Write(IReadOnlyList<string> dives)
    {
        AreDifferent = _steps.Now is null && _steps.AreFirstDifferent;
        if (!AreDifferent) write(dives, Text);
        else foreach (var (id, text) in _steps.First) write([id], text);
        _stored = Read();
    }

    private async Task SaveAfter(TimeSpan delay)
    {
        _isSavePending = true;
        await MachinePorts.MainLoop.Delay(delay);
        _isSavePending = false;
        Save();
    }
}
