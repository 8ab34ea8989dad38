using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Store;

/// <summary>Tells by its tables which application a database file belongs to.</summary>
internal static class CorvaneDatabaseDescriminator
{
    /// <summary>A log book of this application.</summary>
    public static bool IsCorvaneDatabase(DatabaseConnection connection)
        => connection.DoesTableExist<CVC_TableVersion>() && connection.DoesTableExist<dive_logs>() && connection.DoesTableExist<dive_log_records>()
            && !IsCorvaneDesktopDatabase(connection);

    /// <remarks>A damaged database may be one, even if its tables can't be found any more.</remarks>
    public static bool IsCorvaneCloudDatabase(string filePath) => Ask(filePath, IsCorvaneDatabase, ifDamaged: true);

    /// <summary>A log book of the maker's older desktop application.</summary>
    public static bool IsCorvaneDesktopDatabase(DatabaseConnection connection) => connection.DoesTableExist<dive_info>();

    public static bool IsCorvaneDesktopDatabase(string filePath) => Ask(filePath, IsCorvaneDesktopDatabase);

    /// <summary>
    /// Whether SQLite works out columns, defaults or indexes when it reads or writes the file. No log book has such, and within one
    /// function SQLite asks nobody whether to stop, nor how much memory it may take.
    /// </summary>
    /// <param name="filePath">Need not be there. What is half written in it is undone.</param>
    public static bool HasFormulas(string filePath) => File.Exists(filePath) && Ask(
        filePath,
        connection => connection.QueryValues<int>(
            """
            SELECT count(*) FROM sqlite_schema AS part
            WHERE (type='table' AND EXISTS (SELECT 1 FROM pragma_table_xinfo(part.name) WHERE hidden OR dflt_value LIKE '%(%'))
            OR (type='index' AND (sql LIKE '%WHERE%' OR EXISTS (SELECT 1 FROM pragma_index_xinfo(part.name) WHERE cid=-2)))
            """)[0] > 0,
        SqliteOpenMode.ReadWrite);

    private static bool Ask(string filePath, Func<DatabaseConnection, bool> question, SqliteOpenMode mode = SqliteOpenMode.ReadOnly, bool ifDamaged = false)
    {
        try
        {
            using var connection = new DatabaseConnection(filePath, mode);
            return question(connection);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            return ifDamaged && ex.SqliteErrorCode != SQLITE_NOTADB;
        }
    }
}
