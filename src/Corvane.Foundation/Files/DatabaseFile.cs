using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>A database as a file, copied whole.</summary>
public static class DatabaseFile
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(30);

    /// <summary>
    /// Copies a database that others may be using, and replaces the target. SQLite does it, because bytes read while
    /// somebody writes would be half of one state and half of another.
    /// </summary>
    public static void Copy(string source, string target) => WholeFile.Replace(target, beside =>
    {
        using var from = Open(source, SqliteOpenMode.ReadWrite);
        using var to = Open(beside, SqliteOpenMode.ReadWriteCreate);
        // The backup itself doesn't wait for a writer, unlike a command.
        sqlite3_busy_timeout(from.Handle, (int)LongestWait.TotalMilliseconds);
        from.BackupDatabase(to);
    });

    private static SqliteConnection Open(string path, SqliteOpenMode mode)
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = path, Mode = mode, Pooling = false }.ToString());
        connection.Open();
        return connection;
    }
}
