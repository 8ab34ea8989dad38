using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>
/// Changes that lie beside a database and are still to be taken in. Other programs leave them there, Corvane writes none. SQLite
/// takes in whatever it finds, also those of another file, and dives would be gone.
/// </summary>
public static class WriteAheadLog
{
    public const string Suffix = "-wal";

    private const int HeadLength = 20;

    public static bool IsBeside(string database) => File.Exists(database + Suffix);

    /// <summary>
    /// Has the open database written without such changes beside it from now on. Else they would stay there when another program replaces
    /// the file, and SQLite would take them into the new one.
    /// </summary>
    public static void End(DatabaseConnection database)
    {
        try
        {
            if (database.QueryValues<string>("PRAGMA journal_mode") is ["wal"]) database.Execute("PRAGMA journal_mode=delete");
        }
        catch (SqliteException ex)
        {
            // Another program may use the file. Whoever reads a damaged one tells of it.
            LogManager.Trace($"{database.DatabasePath} may go on with changes beside it: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>
    /// Comes before SQLite opens the database, whose head tells whether it has such changes. Those that are not its own are set
    /// aside. Where the head can't be read nobody knows, and it fails as for any other damaged file.
    /// </summary>
    internal static void Check(string database)
    {
        if (!IsBeside(database) || ReadHead(database) is not { Length: HeadLength } head) return;
        if (!head.AsSpan().StartsWith("SQLite format 3\0"u8)) throw new SqliteException($"{database} is damaged, and has changes beside it.", SQLITE_NOTADB);
        // How the file is to be written and read: 1 without such changes, 2 with them.
        if (head is [.., 1, 1]) PatientFile.Move(database + Suffix, database + Suffix + ".damaged");
    }

    /// <summary>None when SQLite has to tell why the file can't be opened.</summary>
    private static byte[]? ReadHead(string database)
    {
        try
        {
            using var file = new DamagedFile(database);
            var head = new byte[HeadLength];
            return head[..file.Read(head, 0)];
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }
}
