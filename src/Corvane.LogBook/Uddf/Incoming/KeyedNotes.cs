namespace Corvane.LogBook.Uddf;

/// <summary>The notes after a dive. Those of this application begin with a key that says where they belong.</summary>
internal sealed class KeyedNotes
{
    private static readonly string[] Keys =
    [
        UDDFNoteKeys.UDDFSummaryKey, UDDFNoteKeys.UDDFEnvironmentKey, UDDFNoteKeys.UDDFGasKey, UDDFNoteKeys.UDDFGearKey, UDDFNoteKeys.UDDFIssuesKey,
        UDDFNoteKeys.UDDFAveloKey,
    ];

    private readonly ILookup<string, string> _sections;
    private readonly string _others;

    /// <param name="notes">Texts, and links between them.</param>
    public KeyedNotes(IReadOnlyList<object> notes)
    {
        var byKey = notes.ToLookup(note => note is string text ? Keys.FirstOrDefault(key => text.TrimStart().StartsWith(key, StringComparison.Ordinal)) ?? "" : "");
        _sections = (from key in Keys from note in byKey[key] select (key, Text: ((string)note).TrimStart()[key.Length..])).ToLookup(note => note.key, note => note.Text);
        _others = string.Join('\n', byKey[""].Select(note => note as string ?? $"<link=\"{((linkType)note).@ref}\" />"));
    }

    /// <summary>The notes with this key. Those without any belong to the summary.</summary>
    public string Get(string key)
        => string.Join('\n', _sections[key].Append(key == UDDFNoteKeys.UDDFSummaryKey ? _others : "").Select(text => text.Trim()).Where(text => text.Length > 0));
}
