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

    private static readonly HashSet<EditableText> Open = [];

    private IReadOnlyList<DiveLog> _dives = [];
    private IReadOnlyList<string> _shown = [];
    private IReadOnlyList<string>? _edited;

    /// <summary>The dives for which the diver is being asked whether their different texts are to be replaced.</summary>
    private IReadOnlyList<string>? _asked;

    /// <summary>The former texts of the dives, after the diver has agreed to replace them. Kept until the field is left.</summary>
    private IReadOnlyList<(string Id, string Text)>? _replaced;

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

    /// <summary>Whether the cursor is in the field. While it is, only the diver changes the text, unless other dives are shown.</summary>
    public Func<bool> HasCursor { get; init; } = () => false;

    /// <summary>Saves every edit that was begun, before the application ends or another account is opened.</summary>
    public static void CommitAll()
    {
        foreach (var text in Open.ToList()) text.Commit();
    }

    /// <summary>Saves only the edits that concern one of these dives.</summary>
    public static void CommitAbout(IReadOnlyCollection<string> diveIds)
    {
        foreach (var text in Open.Where(text => text._edited?.Any(diveIds.Contains) == true).ToList()) text.Commit();
    }

    /// <summary>Shows these dives. The same dives again only refresh the text, and never one that the diver is editing.</summary>
    /// <returns>Whether other dives were shown before.</returns>
    public bool Show(IReadOnlyList<DiveLog> dives)
    {
        IReadOnlyList<string> ids = [.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        var isRefresh = ids.SequenceEqual(_shown);
        if (!isRefresh)
        {
            Commit();
            // A text that could not be stored belongs to the former dives, and is dropped with them.
            EndEdit();
            (_shown, _asked, Fault) = (ids, null, "");
        }

        _dives = dives;
        Refresh(keepsText: isRefresh && HasCursor());
        return !isRefresh;
    }

    /// <summary>To be called when the diver has typed, or picked a suggestion.</summary>
    public void Edit(string text)
    {
        if (text == Text || IsReadOnly) return;
        Text = text;
        if (Fault.Length > 0)
        {
            Fault = "";
            Changed.Raise();
        }

        if (!AreDifferent || _replaced is not null) BeginEdit();
        else if (_asked is null) _ = AskToReplace();
    }

    /// <summary>To be called when the diver has left the field, or ended the edit in it.</summary>
    public void Commit()
    {
        Save();
        _replaced = null;
        // What is stored may be written differently: "200" for "200.0".
        Refresh(keepsText: HasCursor());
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
            _replaced = [.. _dives.Select(dive => (DiveLogSerialNumberUtil.GetDiveID(dive), textOf(dive)))];
            BeginEdit();
        }
        else
        {
            Refresh(keepsText: false);
        }
    }

    private void Refresh(bool keepsText)
    {
        if (_edited is not null || _asked is not null) return;
        var text = _dives.Count > 0 ? textOf(_dives[0]) : "";
        AreDifferent = _dives.Any(dive => textOf(dive).Trim() != text.Trim());
        if (!keepsText)
        {
            IsCut = !AreDifferent && text.Length > LongestText;
            Text = AreDifferent ? "" : IsCut ? DisplayText.Beginning(text, LettersOfLonger) : text;
        }

        Changed.Raise();
    }

    private void BeginEdit()
    {
        _edited ??= _shown;
        Open.Add(this);
        if (!_isSavePending && DiveEdits.SaveDelay is { } delay) _ = SaveAfter(delay);
    }

    private void EndEdit()
    {
        _edited = null;
        Open.Remove(this);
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

        EndEdit();
        Write(dives);
    }

    /// <summary>
    /// Saves the text. If the diver has emptied the field again, the dives get back what they had, since a part of the new text may
    /// have been saved meanwhile.
    /// </summary>
    private void Write(IReadOnlyList<string> dives)
    {
        AreDifferent = _replaced is not null && string.IsNullOrWhiteSpace(Text);
        if (!AreDifferent) write(dives, Text);
        else foreach (var (id, text) in _replaced!) write([id], text);
    }

    private async Task SaveAfter(TimeSpan delay)
    {
        _isSavePending = true;
        await MachinePorts.MainLoop.Delay(delay);
        _isSavePending = false;
        Save();
    }
}
