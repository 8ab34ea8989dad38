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
    public event Action<string>? OnAddedDiveLogIds;

    event Action<IReadOnlyCollection<string>>? ILocalCache.DivesMayGo
    {
        add { }
        remove { }
    }

    /// <summary>Details whose edits would have been written, in order.</summary>
    public List<DiveLogDetails> Saved { get; } = [];

    public bool IsLoading { get; set; }

    public IReadOnlyList<DiveLog> GetDiveLogList(Func<DiveLog, bool>? filter = null) => [.. _dives.Where(filter ?? (_ => true))];

    public DiveLog? GetDiveLog(string? diveId) => _dives.Find(dive => DiveLogSerialNumberUtil.GetDiveID(dive) == diveId);

    public IReadOnlyList<DiveLog> GetDiveLogsByIds(IReadOnlyCollection<string> diveIds) => [.. diveIds.Select(GetDiveLog).OfType<DiveLog>()];

    public IReadOnlyList<DiveLogSample> GetDisplayableDiveLogRecords(string diveId)
        => [.. GetRawDiveLogRecords(diveId).Where(sample => sample.RawBytes is null)];

    public IReadOnlyList<DiveLogSample> GetRawDiveLogRecords(string diveId) => GetDiveLog(diveId)?.DiveLogSamples ?? [];

    public void UpdateDiveLogDetails(DiveLogDetails details) => Saved.Add(details);

    public Task FlushAsync() => Task.CompletedTask;

    public Task CloseAsync() => Task.CompletedTask;

    public Task<IReadOnlyList<DiveLogDetails>> AbandonAsync() => Task.FromResult<IReadOnlyList<DiveLogDetails>>([]);

    public Task DeleteAsync(IReadOnlyCollection<string> diveIds)
    {
        _dives.RemoveAll(dive => diveIds.Contains(DiveLogSerialNumberUtil.GetDiveID(dive)));
        Invalidated?.Invoke(this, new InvalidateEvent([.. diveIds], InvalidateEvent.ChangeSources.Local, diveIds.Count));
        return Task.CompletedTask;
    }

    public void Add(DiveLog dive)
    {
        _dives.Add(dive);
        var id = DiveLogSerialNumberUtil.GetDiveID(dive);
        Invalidated?.Invoke(this, new InvalidateEvent([id], InvalidateEvent.ChangeSources.Local, 1));
        OnAddedDiveLogIds?.Invoke(id);
    }

    public Task<string> UpsertLogDataAsync(string formatName, byte[] decompressed, string fileName, object? otherData = null, uint createdUnixTime = 0)
        => throw new NotSupportedException("This cache stores no logs.");

    public Task<LogImport<T>> UpsertLogDataAsync<T>(
        IReadOnlyCollection<T> sources, Func<T, IEnumerable<DeliveredLog>> read, CancellationToken cancellation = default)
        => throw new NotSupportedException("This cache stores no logs.");

    Task<TakenIn> ILocalCache.TakeInAsync(CloudChanges changes) => throw new NotSupportedException("This cache is not synced.");

    public Task ReloadDivesAsync(IReadOnlyCollection<string> diveIds, InvalidateEvent.ChangeSources source)
    {
        InvalidateDiveIds(diveIds, source);
        return Task.CompletedTask;
    }

    public Task RebuildCacheAsync()
    {
        OnLoadingProgressUpdate?.Invoke(_dives.Count, _dives.Count);
        var ids = _dives.ConvertAll(DiveLogSerialNumberUtil.GetDiveID);
        Invalidated?.Invoke(this, new InvalidateEvent(ids, InvalidateEvent.ChangeSources.Remote, invalidateAll: true));
        OnLoadingProgressFinished?.Invoke(new LoadDivesReport { DiveLogCount = ids.Count, DiveLogIds = ids });
        return Task.CompletedTask;
    }

    public Task DataServiceUpdatedAsync() => RebuildCacheAsync();

    public void FailLoading(LoadDivesReport report) => OnLoadingProgressError?.Invoke(report);

    public void InvalidateDiveIds(IReadOnlyCollection<string> diveIds, InvalidateEvent.ChangeSources source)
        => Invalidated?.Invoke(this, new InvalidateEvent([.. diveIds], source));

    public Task BroadcastDiveIdAdded(string diveId)
    {
        OnAddedDiveLogIds?.Invoke(diveId);
        return Task.CompletedTask;
    }
}
