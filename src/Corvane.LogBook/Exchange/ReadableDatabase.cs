using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// A database from elsewhere as it can be read. In one from a broken machine a change may have been cut short, and SQLite has to undo that
/// first. It does so in a copy, so that the diver's file stays as it is. Disposing deletes the copy.
/// </summary>
internal sealed class ReadableDatabase : IDisposable
{
    private readonly ScratchFolder? _scratch;

    /// <summary>Not for the main thread: the file may be large.</summary>
    public ReadableDatabase(string filePath)
    {
        DatabasePath = filePath;
        if (!IsHalfWritten(filePath)) return;
        _scratch = new();
        DatabasePath = _scratch.File("copy.db");
        try
        {
            DatabaseFile.CopyAsItIs(filePath, DatabasePath);
            // A check may never end then. Nobody reads such a file.
            if (CorvaneDatabaseDescriminator.HasFormulas(DatabasePath)) return;
            if (SQLLiteUtil.CorruptionCheck(DatabasePath).Info == SQLLiteUtil.Sound) return;
            LogManager.Trace($"What lies beside {filePath} belongs to another file.", LogManager.LOGLEVEL.WARNING);
            DatabaseFile.Delete(DatabasePath);
            PatientFile.Copy(filePath, DatabasePath);
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    public string DatabasePath { get; }

    public void Dispose() => _scratch?.Dispose();

    /// <summary>A file that a running program writes to isn't: that program will end its change.</summary>
    private static bool IsHalfWritten(string path)
    {
        try
        {
            using var file = new DatabaseConnection(path, SqliteOpenMode.ReadOnly);
            file.QueryValues<int>("SELECT count(*) FROM sqlite_schema");
            return false;
        }
        catch (SqliteException ex)
        {
            return ex.SqliteExtendedErrorCode == SQLITE_READONLY_ROLLBACK;
        }
    }
}
