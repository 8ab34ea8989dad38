using Corvane.LogBook.Accounts;
using Corvane.SyncFramework;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>Makes the dive cache at start-up, over an empty database that stands open until an account's does.</summary>
public static class LocalCacheInitializer
{
    private const int StartupErrorCode = 11;

    /// <summary>None when there can be no cache; the diver has been told then, and the start must end.</summary>
    public static async Task<LocalCache?> CreateNewLocalCache(SQLiteConnectionReference connection)
    {
        try
        {
            return new LocalCache(await Task.Run(() => CreateDataService(connection)));
        }
        catch (Exception ex)
        {
            await ApplicationDialogues.ShowCriticalStartupError(ex, StartupErrorCode);
            return null;
        }
    }

    private static DataService CreateDataService(SQLiteConnectionReference connection)
    {
        var folder = Path.Combine(UserAccountsPersistence.DefaultUsersPath, UserAccounts.LOADING_USERNAME);
        var path = Path.Combine(folder, ProfileDirectory.DATABASE_FILE_NAME);
        Directory.CreateDirectory(folder);
        connection.ChangePath(path);
        var store = new DataService(connection);
        try
        {
            store.UpdateDbToMinVersion();
        }
        catch (SqliteException ex)
        {
            LogManager.Trace($"The placeholder database is made anew: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            connection.Close();
            // The journal first: it would be played back into the new file.
            File.Delete(Path.ChangeExtension(path, ProfileDirectory.DB_JOURNAL_EXT));
            File.Delete(path);
            connection.ChangePath(path);
            store.UpdateDbToMinVersion();
        }

        return store;
    }
}
