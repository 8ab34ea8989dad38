using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>
/// All dives of the active account, decoded in memory. Reads hand out immutable lists and may come from any thread.
/// Every event comes on the main thread, and only the main thread changes a dive's details.
/// </summary>
/// <remarks>
/// A full load ends with exactly one <see cref="Invalidated"/> whose <see cref="InvalidateEvent.InvalidateAll"/> is
/// set, naming every dive. While it runs, the lists are empty. Every other change names its dives.
/// </remarks>
public interface ILocalCache
{
    /// <summary>Tells of every change, once the cache has the dives as they are now.</summary>
    event EventHandler<InvalidateEvent>? Invalidated;

    /// <summary>Dives read so far and in all.</summary>
    event Action<int, int>? OnLoadingProgressUpdate;

    /// <summary>A full load has ended, well or not.</summary>
    event Action<LoadDivesReport>? OnLoadingProgressFinished;

    event Action<LoadDivesReport>? OnLoadingProgressError;

    /// <summary>These dives were deleted elsewhere, and go next. One that the diver is typing about stays, if that text is handed over now.</summary>
    event Action<IReadOnlyCollection<string>>? DivesMayGo;

    /// <summary>Others have written this about dives. It is brought together with what is stored next, and of each text the later edit stays.</summary>
    event Action<IReadOnlyCollection<DiveLogDetails>>? DetailsCome;

    /// <summary>The dives that screens go on showing while the log book is read anew have got other details.</summary>
    event Action? ShownRenewed;

    bool IsLoading { get; }

    IReadOnlyList<DiveLog> GetDiveLogList(Func<DiveLog, bool>? filter = null);

    DiveLog? GetDiveLog(string? diveId);

    /// <summary>
    /// The dive whose details an edit changes. It is there also while the open log book is read anew, as the diver may type on
    /// meanwhile. None while its notes are locked.
    /// </summary>
    DiveLog? GetDiveToEdit(string diveId);

    /// <summary>The cached dives among these, in the order of the ids.</summary>
    IReadOnlyList<DiveLog> GetDiveLogsByIds(IReadOnlyCollection<string> diveIds);

    /// <summary>The samples that a profile shows: no raw event records, trimmed.</summary>
    IReadOnlyList<DiveLogSample> GetDisplayableDiveLogRecords(string diveId);

    IReadOnlyList<DiveLogSample> GetRawDiveLogRecords(string diveId);

    /// <summary>Notes an edit of a dive's details; it is written together with others soon, or at <see cref="FlushAsync"/>.</summary>
    void UpdateDiveLogDetails(DiveLogDetails details);

    /// <summary>Edits that are not written yet.</summary>
    IReadOnlyCollection<DiveLogDetails> Unsaved { get; }

    /// <summary>Writes every pending edit now. Fails when one cannot be written: the caller must not close the file then.</summary>
    Task FlushAsync();

    /// <summary>Why nothing may come into the log book before its repair, as it could take the place of what is damaged. None for one that is whole.</summary>
    Task<Exception?> FindDamageAsync();

    Task DeleteAsync(IReadOnlyCollection<string> diveIds);

    /// <summary>Stores raw log bytes with the dive's details and answers the dive's id. Fails, and stores nothing, when they do not decode.</summary>
    Task<string> UpsertLogDataAsync(string formatName, byte[] decompressed, string fileName, DiveOrigin origin, object? otherData = null, uint createdUnixTime = 0);

    /// <summary>
    /// Does the same with the logs of many sources, such as files, and leaves out the bad ones. It announces the dives
    /// together, and after a cancellation answers what was stored by then.
    /// </summary>
    /// <param name="read">Gets the logs out of a source, on any thread.</param>
    /// <param name="origin">None for dives that the log book has already, in an older form.</param>
    Task<LogImport<T>> UpsertLogDataAsync<T>(
        IReadOnlyCollection<T> sources, Func<T, IEnumerable<DeliveredLog>> read, DiveOrigin? origin, CancellationToken cancellation = default);

    /// <summary>
    /// Brings what the cloud has sent together with what is stored now, in one transaction, and announces the dives. Edits that
    /// wait are written first, and count.
    /// </summary>
    internal Task<TakenIn> TakeInAsync(CloudChanges changes);

    /// <summary>Reads dives anew that were stored without the cache, and announces them. Those that are not stored any more leave it.</summary>
    /// <param name="newIds">Those among them that the log book did not have before.</param>
    /// <param name="replaced">Copies that are gone, each with the dive that has taken its place.</param>
    Task ReloadDivesAsync(IReadOnlyList<string> diveIds, IReadOnlyList<string> newIds, IReadOnlyDictionary<string, string> replaced, DiveOrigin origin);

    /// <summary>A full load; one that runs already is stopped and its dives are dropped.</summary>
    Task RebuildCacheAsync();

    /// <summary>
    /// Writes every pending edit, stops a running load and lets go of the file. Fails, and leaves the file open, when an
    /// edit cannot be written.
    /// </summary>
    Task CloseAsync();

    /// <summary>Lets go of the file without writing to it again, and hands over the edits that were not written yet.</summary>
    Task<IReadOnlyList<DiveLogDetails>> AbandonAsync();

    /// <summary>Has the file opened anew, when no work is at it. Screens go on showing its dives until the next load, which is to follow.</summary>
    Task ReopenAsync(Func<Task> open);

    /// <summary>To be called when the store has been given another file: brings that to the current version and loads it.</summary>
    Task DataServiceUpdatedAsync();

    /// <summary>Announces dives whose rows someone else has changed, without reading them again.</summary>
    void InvalidateDiveIds(IReadOnlyCollection<string> diveIds, DiveOrigin? origin = null);
}
