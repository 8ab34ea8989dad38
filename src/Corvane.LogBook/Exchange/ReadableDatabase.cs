using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// A database from elsewhere as it can be read. In one from a broken machine a change may have been cut short, and SQLite has to undo that
/// first. It does so in a copy, so that the diver's file stays as it is. Disposing deletes the copy.
/// </summary>
internal sealed class ReadableDatabase : IDisposable
{
    private const string Journal = "-journal";

    private readonly string? _folder;

    /// <summary>Not for the main thread: the file may be large.</summary>
    public ReadableDatabase(string filePath)
    {
        DatabasePath = filePath;
        if (!IsHalfWritten(filePath)) return;
        _folder = Directory.CreateTempSubdirectory("corvane-").FullName;
        DatabasePath = Path.Combine(_folder, "copy.db");
        try
        {
            PatientFile.Copy(filePath, DatabasePath);
            // SQLite passes over a journal with another name without a word, and half a change would come in.
            PatientFile.Copy(filePath + Journal, DatabasePath + Journal);
            if (SQLLiteUtil.CorruptionCheck(DatabasePath).Info == SQLLiteUtil.Sound) return;
            LogManager.Trace($"What lies beside {filePath} belongs to another file.", LogManager.LOGLEVEL.WARNING);
            PatientFile.Delete(DatabasePath + Journal);
            PatientFile.Copy(filePath, DatabasePath);
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    public string DatabasePath { get; }

    public void Dispose()
    {
        if (_folder is not null) FileUtil.Discard(_folder);
    }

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
