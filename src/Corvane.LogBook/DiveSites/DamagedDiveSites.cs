using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSites;

/// <summary>A damaged file of dive sites. What can still be read goes into a new one in its place; the damaged one stays beside that.</summary>
internal static class DamagedDiveSites
{
    /// <param name="known">The sites that were read before the damage showed.</param>
    public static Task Replace(string path, IEnumerable<GeolocationSite> known) => WholeFile.ReplaceAsync(path, async beside =>
    {
        using (var file = new DatabaseConnection(beside))
        {
            OrrerySQL.EnsureTables(file, SyncableDiveSiteStore.Tables);
            var (sites, deltas) = Read(path, file);
            // Together they tell when each text was written. A site that has lost its delta gets a new one.
            var whole = sites.IntersectBy(deltas.Select(delta => delta.NId), site => site.Guid).ToList();
            file.InsertOrReplaceAll(deltas);
            file.InsertOrReplaceAll(whole);
            known = [.. DiveSiteMapper.MapSaveModelsToSites(sites).Concat(known).DistinctBy(site => site.UniqueId).ExceptBy(whole.Select(site => site.Guid), site => site.UniqueId)];
        }

        await new SyncableDiveSiteStore(beside).SaveDiveSites([.. known]);
        PatientFile.Move(path, path + ".damaged");
        PatientFile.Delete(path + "-journal");
    });

    private static (IReadOnlyList<dive_site> Sites, IReadOnlyList<StoreDelta> Deltas) Read(string path, DatabaseConnection target)
    {
        using var damaged = new DamagedDatabase(path, target, []);
        List<StoreDelta> deltas = [.. Read<StoreDelta>(damaged).Where(delta => delta is { Updates.Count: > 0, UnixTimeStamps.Count: > 0 })];
        return ([.. Read<dive_site>(damaged).Concat(deltas.Select(Restore)).Where(site => site.Guid is not null).DistinctBy(site => site.Guid)], deltas);
    }

    /// <summary>The delta of a site says all that the site does, unless that was deleted.</summary>
    private static dive_site Restore(StoreDelta delta)
    {
        var site = delta.Updates.ToJson().FromJson<dive_site>()!;
        site.UnixTimeStamps = delta.UnixTimeStamps;
        return site;
    }

    private static IEnumerable<T> Read<T>(DamagedDatabase file) where T : class
        => file.Read(typeof(T)).Concat(file.ReadStrays(typeof(T))).Select(row => row.Record).Cast<T>();
}
