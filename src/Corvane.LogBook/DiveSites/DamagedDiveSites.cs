using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveSites;

/// <summary>A damaged file of dive sites. What can still be read goes into a new one in its place; the damaged one stays beside that.</summary>
internal static class DamagedDiveSites
{
    /// <param name="known">The sites that were read before the damage showed.</param>
    public static Task Replace(string path, IEnumerable<GeolocationSite> known) => WholeFile.ReplaceAsync(path, async beside =>
    {
        var (sites, deltas) = Read(path);
        // Together they tell when each text was written. A site that has lost its delta gets a new one.
        var whole = sites.IntersectBy(deltas.Select(delta => delta.NId), site => site.Guid).ToList();
        using (var file = new DatabaseConnection(beside))
        {
            OrrerySQL.EnsureTables(file, SyncableDiveSiteStore.Tables);
            file.InsertOrReplaceAll(deltas);
            file.InsertOrReplaceAll(whole);
        }

        await new SyncableDiveSiteStore(beside).SaveDiveSites(
            [.. DiveSiteMapper.MapSaveModelsToSites(sites).Concat(known).DistinctBy(site => site.UniqueId).ExceptBy(whole.Select(site => site.Guid), site => site.UniqueId)]);
        File.Move(path, path + ".damaged", overwrite: true);
        File.Delete(path + "-journal");
    });

    private static (IReadOnlyList<dive_site> Sites, IReadOnlyList<StoreDelta> Deltas) Read(string path)
    {
        try
        {
            using var file = new DatabaseConnection(path, SqliteOpenMode.ReadWrite);
            // Otherwise SQLite reads nothing of a file that has lost its end.
            file.QueryValues<int>("PRAGMA writable_schema=ON");
            List<StoreDelta> deltas = [.. Read<StoreDelta>(file).Where(delta => delta is { Updates.Count: > 0, UnixTimeStamps.Count: > 0 })];
            return ([.. Read<dive_site>(file).Concat(deltas.Select(Restore)).Where(site => site.Guid is not null).DistinctBy(site => site.Guid)], deltas);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            return ([], []);
        }
    }

    /// <summary>The delta of a site says all that the site does, unless that was deleted.</summary>
    private static dive_site Restore(StoreDelta delta)
    {
        var site = delta.Updates.ToJson().FromJson<dive_site>()!;
        site.UnixTimeStamps = delta.UnixTimeStamps;
        return site;
    }

    private static IReadOnlyList<T> Read<T>(DatabaseConnection file) where T : class
        => file.DoesTableExist<T>() ? [.. new DamagedTable(file, typeof(T)).Read().SelectMany(rows => rows).Cast<T>()] : [];
}
