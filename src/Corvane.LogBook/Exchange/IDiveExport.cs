namespace Corvane.LogBook.Exchange;

/// <summary>A file format in which dives leave the log book. One instance serves every export, on any thread.</summary>
internal interface IDiveExport
{
    /// <summary>Without their dot; a new file gets the first.</summary>
    IReadOnlyList<string> Extensions { get; }

    /// <summary>For a format that has all dives in one file: what this begins with.</summary>
    string? Heading => null;

    /// <summary>
    /// Writes one dive. What fails here is this dive's problem alone: the diver reads it, and the others go on. No file is
    /// seen before it is whole.
    /// </summary>
    void ExportDive(ExportedDive dive, Stream file);
}
