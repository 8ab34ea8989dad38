using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>A dive cache without a database, for tests of what only reads dives or edits their details.</summary>
public sealed class MemoryCache(params DiveLog[] dives) : ILocalCache
{
    private readonly List<DiveLog> _dives = [.. dives];

    public event EventHandler<InvalidateEvent>? Invalidated;
    public event Action<int, int>? OnLoadingProgressUpdate;
    public event Action<LoadDivesReport>? OnLoadingProgressFinished;
    public event Action<LoadDivesReport>? OnLoadingProgressError;

    event Action<IReadOnlyCollection<string>>? ILocalCache.DivesMayGo
    {
        add { }
        remove { }
    }

    event Action<IReadOnlyCollection<DiveLogDetails>>? ILocalCache.DetailsCome
    {
        add { }
        remove { }
    }

    event Action? ILocalCache.ShownRenewed
    {
        add { }
        remove { }
    }

    /// <summary>Details whose edits would have been written, in order.</summary>
    public List<DiveLogDetails> Saved { get; } = [];

    public bool IsLoading { get; set; }

    public IReadOnlyList<DiveLog> GetDiveLogList(Func<DiveLog, bool>? filter = null) => [.. _dives.Where(filter ?? (_ => true))];

    public DiveLog? GetDiveLog(string? diveId) => _dives.Find(dive => DiveLogSerialNumberUtil.GetDiveID(dive) == diveId);

    public DiveLog? GetDiveToEdit(string diveId) => GetDiveLog(diveId);

    public IReadOnlyList<DiveLog> GetDiveLogsByIds(IReadOnlyCollection<string> diveIds) => [.. diveIds.Select(GetDiveLog).OfType<DiveLog>()];

    public IReadOnlyList<DiveLogSample> GetDisplayableDiveLogRecords(string diveId)
        => [.. GetRawDiveLogRecords(diveId).Where(sample => sample.RawBytes is null)];

    public IReadOnlyList<DiveLogSample> GetRawDiveLogRecords(string diveId) => GetDiveLog(diveId)?.DiveLogSamples ?? [];

    public void UpdateDiveLogDetails(DiveLogDetails details) => Saved.Add(details);

    public IReadOnlyCollection<DiveLogDetails> Unsaved => [];

    public Task FlushAsync() => Task.CompletedTask;

    public Task<Exception?> FindDamageAsync() => Task.FromResult<Exception?>(null);

    public Task ReopenAsync(Func<Task> open) => open();

    public Task CloseAsync() => Task.CompletedTask;

    public Task<IReadOnlyList<DiveLogDetails>> AbandonAsync() => Task.FromResult<IReadOnlyList<DiveLogDetails>>([]);

    public Task DeleteAsync(IReadOnlyCollection<string> diveIds)
    {
        _dives.RemoveAll(dive => diveIds.Contains(DiveLogSerialNumberUtil.GetDiveID(dive)));
        Invalidated?.Invoke(this, new InvalidateEvent([.. diveIds]));
        return Task.CompletedTask;
    }

    public void Add(DiveLog dive, DiveOrigin origin = DiveOrigin.DiveComputer)
    {
        _dives.Add(dive);
        var id = DiveLogSerialNumberUtil.GetDiveID(dive);
        Invalidated?.Invoke(this, new InvalidateEvent([id], origin) { NewIds = [id] });
    }

    public Task<string> UpsertLogDataAsync(string formatName, byte[] decompressed, string fileName, DiveOrigin origin, object? otherData = null, uint createdUnixTime = 0)
        => throw new NotSupportedException("This cache stores no logs.");

    public Task<LogImport<T>> UpsertLogDataAsync<T>(
        IReadOnlyCollection<T> sources, Func<T, IEnumerable<DeliveredLog>> read, DiveOrigin? origin, CancellationToken cancellation = default)
        => throw new NotSupportedException("This cache stores no logs.");

    Task<TakenIn> ILocalCache.TakeInAsync(CloudChanges changes) => throw new NotSupportedException("This cache is not synced.");

    public Task ReloadDivesAsync(IReadOnlyList<string> diveIds, IReadOnlyList<string> newIds, IReadOnlyDictionary<string, string> replaced, DiveOrigin origin)
    {
        if (diveIds.Count > 0) Invalidated?.Invoke(this, new InvalidateEvent([.. diveIds], origin) { NewIds = newIds, Replaced = replaced });
        return Task.CompletedTask;
    }

    public Task RebuildCacheAsync()
    {
        OnLoadingProgressUpdate?.Invoke(_dives.Count, _dives.Count);
        var ids = _dives.ConvertAll(DiveLogSerialNumberUtil.GetDiveID);
        Invalidated?.Invoke(this, new InvalidateEvent(ids, invalidateAll: true));
        OnLoadingProgressFinished?.Invoke(new LoadDivesReport { DiveLogCount = ids.Count, DiveLogIds = ids });
        return Task.CompletedTask;
    }

    public Task DataServiceUpdatedAsync() => RebuildCacheAsync();

    public void FailLoading(LoadDivesReport report) => OnLoadingProgressError?.Invoke(report);

    public void InvalidateDiveIds(IReadOnlyCollection<string> diveIds, DiveOrigin? origin = null)
        => Invalidated?.Invoke(this, new InvalidateEvent([.. diveIds], origin));
}
