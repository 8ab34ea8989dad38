using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSites;

/// <summary>Replaces a damaged file of dive sites by one with all that can still be read, and keeps the damaged one beside it.</summary>
internal static class DamagedDiveSites
{
    /// <param name="known">The sites that were read before the damage showed.</param>
    public static Task Replace(string path, IEnumerable<GeolocationSite> known) => WholeFile.ReplaceAsync(path, async beside =>
    {
        using (var file = new DatabaseConnection(beside))
        {
            OrrerySQL.EnsureTables(file, SyncableDiveSiteStore.Tables);
            var (sites, deltas) = Read(path, file);
            // Sites with their deltas are copied as they are, to keep the times of their texts. The others are saved anew below.
            var whole = sites.IntersectBy(deltas.Select(delta => delta.NId), site => site.Guid).ToList();
            file.InsertOrReplaceAll(deltas);
            file.InsertOrReplaceAll(whole);
            known = [.. DiveSiteMapper.MapSaveModelsToSites(sites).Concat(known).DistinctBy(site => site.UniqueId).ExceptBy(whole.Select(site => site.Guid), site => site.UniqueId)];
        }

        await new SyncableDiveSiteStore(beside).SaveDiveSites([.. known]);
        DatabaseFile.MoveAsItIs(path, path + ".damaged");
    });

    private static (IReadOnlyList<dive_site> Sites, IReadOnlyList<StoreDelta> Deltas) Read(string path, DatabaseConnection target)
    {
        using var damaged = new DamagedDatabase(path, target, []);
        List<StoreDelta> deltas = [.. Read<StoreDelta>(damaged).Where(delta => delta is { Updates.Count: > 0, UnixTimeStamps.Count: > 0 })];
        return ([.. Read<dive_site>(damaged).Concat(deltas.Select(Restore)).Where(site => site.Guid is not null).DistinctBy(site => site.Guid)], deltas);
    }

    /// <summary>Makes a site from its delta, which holds all of its values unless the site was deleted.</summary>
    private static dive_site Restore(StoreDelta delta)
    {
        var site = delta.Updates.ToJson().FromJson<dive_site>()!;
        site.UnixTimeStamps = delta.UnixTimeStamps;
        return site;
    }

    private static IEnumerable<T> Read<T>(DamagedDatabase file) where T : class
        => file.Read(typeof(T)).Concat(file.ReadStrays(typeof(T))).Select(row => row.Record).Cast<T>();
}
