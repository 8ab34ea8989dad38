using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSites;

/// <summary>Syncs the dive sites of an account with the cloud. Nothing calls it yet, so the changes wait beside the sites.</summary>
internal static class CVCOrrerySync
{
    /// <summary>
    /// Whoever shows the sites hears what has changed. Ends with an exception when the cloud could not be asked; other failures are in
    /// the result. To be run in the session of the account.
    /// </summary>
    /// <param name="path">The file of the account's dive sites.</param>
    /// <param name="since">Unix seconds: <see cref="SyncResult.SyncedAt"/> of the last sync without an error, or 0.</param>
    public static async Task<SyncResult> Sync(string path, AccessCredentials credentials, long since)
    {
        using var file = new DatabaseConnection(path);
        OrrerySQL.EnsureTables(file, SyncableDiveSiteStore.Tables);
        var store = new OrrerySQL(file);
        since = Math.Min(since, await HighestModifiedTimeFromStore(store));
        LogManager.Trace($"Syncing {nameof(dive_site)} since {since}", LogManager.LOGLEVEL.DEBUG);
        var result = await OrreryDiveSiteStoreInterface.CreateOneShotServerSync(store).Sync<dive_site>(credentials, since);
        OrreryDiveSiteStoreInterface.SyncComplete(result.UpdatedIds);
        LogManager.Trace("siteSyncResult: " + result.ToJson(Newtonsoft.Json.Formatting.Indented), LogManager.LOGLEVEL.DEBUG);
        return result;
    }

    /// <summary>The last change among the sites that have none waiting. In a restored backup it is older than the last sync.</summary>
    private static async Task<long> HighestModifiedTimeFromStore(OrrerySQL store)
    {
        var waiting = (await SyncDeltaStoreUtil.GetLocalDeltaIds<StoreDelta>(store, typeof(dive_site))).ToHashSet();
        var sites = (await store.GetAsync(typeof(dive_site), ids: null)).ItemsAs<dive_site>().Where(site => !waiting.Contains(OrreryId.Value(site)));
        return sites.Select(site => site.ModifiedAt < 0 ? uint.MaxValue : site.ModifiedAt).DefaultIfEmpty(0).Max();
    }
}
