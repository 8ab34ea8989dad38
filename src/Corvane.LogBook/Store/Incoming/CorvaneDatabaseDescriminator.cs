using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>Tells by its tables which application a database file belongs to.</summary>
internal static class CorvaneDatabaseDescriminator
{
    /// <summary>A log book of this application.</summary>
    public static bool IsCorvaneDatabase(DatabaseConnection connection)
        => connection.DoesTableExist<CVC_TableVersion>() && connection.DoesTableExist<dive_logs>() && connection.DoesTableExist<dive_log_records>()
            && !IsCorvaneDesktopDatabase(connection);

    public static bool IsCorvaneCloudDatabase(string filePath) => Ask(filePath, IsCorvaneDatabase);

    /// <summary>A log book of the maker's older desktop application.</summary>
    public static bool IsCorvaneDesktopDatabase(DatabaseConnection connection) => connection.DoesTableExist<dive_info>();

    public static bool IsCorvaneDesktopDatabase(string filePath) => Ask(filePath, IsCorvaneDesktopDatabase);

    private static bool Ask(string filePath, Func<DatabaseConnection, bool> question)
    {
        try
        {
            using var connection = new DatabaseConnection(filePath, SqliteOpenMode.ReadOnly);
            return question(connection);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            return false;
        }
    }
}
