namespace Corvane.LogBook.Store;

/// <summary>What came of the import of another log book.</summary>
internal sealed class ImportDiveLogLogDataReport
{
    public IReadOnlyList<string> IdsImported { get; set; } = [];

    /// <summary>Imported dives whose logs came in as they are, but cannot be read: the ids, and the file names of the logs.</summary>
    public IReadOnlyDictionary<string, string> Unreadable { get; set; } = new Dictionary<string, string>();

    /// <inheritdoc cref="LogImport{T}.NewIds"/>
    public IReadOnlyList<string> NewIds { get; set; } = [];

    /// <inheritdoc cref="LogImport{T}.Replaced"/>
    public IReadOnlyDictionary<string, string> Replaced { get; set; } = InvalidateEvent.NoneReplaced;

    /// <inheritdoc cref="LogImport{T}.CutLogs"/>
    public IReadOnlyList<string> CutLogs { get; set; } = [];

    /// <inheritdoc cref="LogImport{T}.StoreError"/>
    public Exception? StoreError { get; set; }

    /// <summary>What went wrong, in words for support.</summary>
    public List<string> Errors { get; } = [];

    /// <summary>What the diver reads: the message is the key of a text, and the data "info" names the dive.</summary>
    public List<Exception> Exceptions { get; } = [];

    public bool UserCancelled { get; set; }

    internal void Add(string error, string diveId, Exception cause)
    {
        lock (Errors)
        {
            Errors.Add(diveId.Length > 0 ? $"{diveId}:{error}:[{cause.Message}]" : error);
            Exceptions.Add(new InvalidOperationException(error, cause) { Data = { ["info"] = diveId } });
        }
    }
}
