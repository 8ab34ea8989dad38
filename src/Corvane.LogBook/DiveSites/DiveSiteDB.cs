using Corvane.Dives;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveSites;

/// <summary>The dive sites in a file, such as an exported log book. It is open only while they are read or written.</summary>
/// <param name="cancellation">Ends the reading, which may take for ever with a file from elsewhere.</param>
internal sealed class DiveSiteDB(string path, CancellationToken cancellation = default) : IStoreDiveSites
{
    public Task<IReadOnlyList<GeolocationSite>> GetAllDiveSites() => Task.Run(
        () =>
        {
            // A missing file has no dive sites, and is not created just to be read.
            if (!File.Exists(path)) return [];
            using var connection = new DatabaseConnection(path, SqliteOpenMode.ReadWrite) { Cancellation = cancellation };
            return connection.DoesTableExist<dive_site>() ? DiveSiteMapper.MapSaveModelsToSites(connection.Query<dive_site>("SELECT * FROM dive_site")) : [];
        },
        cancellation);

    public Task SaveDiveSites(IReadOnlyCollection<GeolocationSite> sites) => Write(connection =>
    {
        connection.CreateTable<dive_site>();
        connection.InsertOrReplaceAll(sites.Select(DiveSiteMapper.MapSiteToSaveModel));
    });

    public Task DeleteDiveSite(GeolocationSite site) => Write(connection => connection.Delete<dive_site>(site.UniqueId));

    public Task ClearAll() => Write(connection => connection.DropTable<dive_site>());

    private async Task Write(Action<DatabaseConnection> write)
    {
        using var connection = new DatabaseConnection(path);
        await DataService.Write(connection, write);
    }
}
