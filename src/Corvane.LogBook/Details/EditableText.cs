using Corvane.Dives;

namespace Corvane.LogBook.Details;

/// <summary>
/// One text field of the detail panels. An edit belongs to the dives that were shown when it began: it is written when
/// the diver leaves the field, and at the latest before the field shows other dives. Without a change by the diver
/// nothing is ever written.
/// </summary>
/// <param name="show">The text for the dives shown; they may be none.</param>
/// <param name="write">Writes the text into the dives with these keys, and answers whether that changed any.</param>
public sealed class EditableText(Func<IReadOnlyList<DiveLog>, string> show, Func<IReadOnlyList<string>, string, bool> write)
{
    private static readonly HashSet<EditableText> Open = [];

    private IReadOnlyList<DiveLog> _dives = [];
    private IReadOnlyList<string> _shown = [];
    private IReadOnlyList<string>? _edited;
    private bool _isSavePending;

    /// <summary>The text to show has changed, and not by the diver.</summary>
    public event Action? TextChanged;

    public string Text { get; private set; } = "";

    /// <summary>The diver has changed the text since it was last written.</summary>
    public bool IsEdited => _edited is not null;

    /// <summary>For notes: written while the diver types, this long after the first change. None: not before the field is left.</summary>
    public Func<TimeSpan?> SaveDelay { get; init; } = () => null;

    /// <summary>Writes every edit that was begun anywhere: the application ends, or another account comes next.</summary>
    public static void CommitAll()
    {
        foreach (var text in Open.ToList()) text.Commit();
    }

    /// <summary>Shows these dives. The same dives again only refresh the text, and never one that the diver is editing.</summary>
    public void Show(IReadOnlyList<DiveLog> dives)
    {
        IReadOnlyList<string> ids = [.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        var isRefresh = ids.SequenceEqual(_shown);
        if (!isRefresh) Commit();
        (_dives, _shown) = (dives, ids);
        if (IsEdited) return;

        var text = show(dives);
        // What was saved while the diver types may end in a blank: the next word comes behind it.
        if (text == (isRefresh ? Text.Trim() : Text)) return;
        Text = text;
        TextChanged.Raise();
    }

    /// <summary>The diver has typed, or picked a suggestion.</summary>
    public void Edit(string text)
    {
        if (text == Text) return;
        Text = text;
        _edited ??= _shown;
        Open.Add(this);
        if (!_isSavePending && SaveDelay() is { } delay) _ = SaveAfter(delay);
    }

    /// <summary>The diver is back at the text that stood there before the edit, and meant to change nothing.</summary>
    public void Discard()
    {
        _edited = null;
        Open.Remove(this);
    }

    /// <summary>The diver has left the field.</summary>
    public void Commit()
    {
        if (_edited is not { } dives) return;
        Discard();
        // A text that changed nothing, as letters for a pressure, must not stand there as if it were stored.
        if (!write(dives, Text)) Show(_dives);
    }

    private async Task SaveAfter(TimeSpan delay)
    {
        _isSavePending = true;
        await MachinePorts.MainLoop.Delay(delay);
        _isSavePending = false;
        Commit();
    }
}
