using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// The dive sites of an account, in a file of their own. Each change leaves a delta beside them, in the same transaction: what a sync
/// will have to tell.
/// </summary>
internal sealed class SyncableDiveSiteStore(string path) : IStoreDiveSites
{
    internal static readonly Type[] Tables = [typeof(StoreDelta), typeof(dive_site)];

    /// <summary>Something was saved, whether it was changed or not, or deleted. Comes on any thread.</summary>
    public event Action<StoreResult>? OnSyncableCommitEvent;

    public Task<IReadOnlyList<GeolocationSite>> GetAllDiveSites() => new DiveSiteDB(path).GetAllDiveSites();

    public async Task SaveDiveSites(IReadOnlyCollection<GeolocationSite> sites)
    {
        IReadOnlyList<dive_site> rows = [];
        await Write(async file =>
        {
            rows = [.. sites.Select(DiveSiteMapper.MapSiteToSaveModel)];
            await SyncCommit(rows, file);
            await file.CommitAsync(typeof(dive_site), rows);
        });
        OnSyncableCommitEvent.Raise(new(ActionType.Commit, typeof(dive_site), rows) { Updated = rows });
    }

    public async Task DeleteDiveSite(GeolocationSite site)
    {
        await Write(async file =>
        {
            string[] ids = [site.UniqueId];
            var known = (await SyncDeltaStoreUtil.GetLocalSyncableObjects(file, typeof(dive_site), ids)).Select(row => row.UnixTimeStamps)
                .Concat((await SyncDeltaStoreUtil.GetLocalStoredDeltas<StoreDelta>(file, typeof(dive_site), ids)).Select(delta => delta.UnixTimeStamps));
            await SyncDeltaStoreUtil.DeleteAsync<StoreDelta>(file, typeof(dive_site), ids, DeltaProcessUtils.GetLaterTime(Now(), known));
        });
        dive_site[] deleted = [DiveSiteMapper.MapSiteToSaveModel(site)];
        OnSyncableCommitEvent.Raise(new(ActionType.Delete, typeof(dive_site), deleted) { Deleted = deleted });
    }

    /// <summary>Removes a site that nobody has asked for, without a word: a deletion would pass for the diver's.</summary>
    public Task WithdrawDiveSite(GeolocationSite site) => Write(async file =>
    {
        await file.DeleteAsync(typeof(StoreDelta), [DeltaLib.GetDeltaId(nameof(dive_site), site.UniqueId)]);
        await file.DeleteAsync(typeof(dive_site), [site.UniqueId]);
    });

    /// <summary>The sites of which nothing but a delta is left.</summary>
    public Task<IReadOnlyList<string>> GetDeletedIds() => Task.Run<IReadOnlyList<string>>(() =>
    {
        if (!File.Exists(path)) return [];
        using var file = new DatabaseConnection(path);
        return file.DoesTableExist<dive_site>() && file.DoesTableExist<StoreDelta>()
            ? [.. file.QueryValues<string>("SELECT nid FROM deltas WHERE table_name = ? AND nid NOT IN (SELECT Guid FROM dive_site)", nameof(dive_site)).OfType<string>()]
            : [];
    });

    public Task ClearAll() => new DiveSiteDB(path).ClearAll();

    /// <summary>The server's time: clocks differ, and of two changes the later one counts.</summary>
    private static long Now() => RemoteDateTime.UtcNow.ToUnixTimeStamp();

    /// <summary>
    /// Sets the times of the rows and stores a delta of what has changed. A row keeps the creation time of the one that it replaces. The
    /// first name of a site is as old as the site, unless it is the diver's: see <see cref="DiveSiteMapper.IsNamedByDiver"/>.
    /// </summary>
    private static async Task SyncCommit(IReadOnlyList<dive_site> rows, OrrerySQL file)
    {
        var stored = (await file.GetAsync(typeof(dive_site), [.. rows.Select(OrreryId.Value)])).ItemsAs<dive_site>().ToDictionary(OrreryId.Value);
        var namedByDiver = rows.Where(DiveSiteMapper.IsNamedByDiver).ToHashSet();
        foreach (var row in rows)
        {
            if (stored.TryGetValue(OrreryId.Value(row), out var former)) (row.CreatedAt, row.UnixTimeStamps) = (former.CreatedAt, former.UnixTimeStamps ?? []);
        }

        StoreUtils.UpdateTimeStamps(rows, Now());
        await SyncDeltaStoreUtil.CommitDeltasAsync<StoreDelta>(file, await SyncDeltaStoreUtil.CreateDeltaFromOriginalStoreItemAsync<StoreDelta>(file, typeof(dive_site), rows));
        foreach (var row in rows.Where(row => string.IsNullOrEmpty(stored.GetValueOrDefault(OrreryId.Value(row))?.Name)))
            row.CreatedAt = row.UnixTimeStamps.GetValueOrDefault(nameof(dive_site.Name), row.CreatedAt) - (namedByDiver.Contains(row) ? 1 : 0);
    }

    private async Task Write(Func<OrrerySQL, Task> write)
    {
        using var connection = new DatabaseConnection(path);
        await DataService.Write(connection, file =>
        {
            OrrerySQL.EnsureTables(file, Tables);
            return write(new(file));
        });
    }
}
