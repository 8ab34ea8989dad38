using System.Buffers.Binary;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>A damaged file, opened as far as that goes. It stays as it is.</summary>
internal sealed class DamagedLogBook : IDisposable
{
    /// <summary>The first page begins with this, and with its size.</summary>
    private const int PageSizeOffset = 16;

    private const int PageCountOffset = 28;

    /// <summary>The list of free pages: its first page, and its length.</summary>
    private const int FreePagesOffset = 32;

    private readonly string? _workingCopy;

    /// <param name="path">A file that nobody else uses.</param>
    /// <param name="similar">
    /// Log books whose first page may be the same. It tells where each table begins, and SQLite copies and makes files page by page.
    /// </param>
    public DamagedLogBook(string path, IEnumerable<string> similar)
    {
        if (!File.Exists(path + "-journal") && TryOpen(path, SqliteOpenMode.ReadOnly)) return;
        _workingCopy = path + ".temp";
        foreach (var donor in similar.Prepend(""))
        {
            File.Copy(path, _workingCopy, overwrite: true);
            if (donor.Length > 0) TakeFirstPage(donor, _workingCopy);
            else if (File.Exists(path + "-journal")) File.Copy(path + "-journal", _workingCopy + "-journal", overwrite: true);
            if (TryOpen(_workingCopy, SqliteOpenMode.ReadWrite)) return;
        }
    }

    /// <summary>None when nothing can be read.</summary>
    public DatabaseConnection? Connection { get; private set; }

    public void Dispose()
    {
        Connection?.Dispose();
        if (_workingCopy is null) return;
        File.Delete(_workingCopy);
        File.Delete(_workingCopy + "-journal");
    }

    private static void TakeFirstPage(string donor, string target)
    {
        using var from = File.OpenRead(donor);
        using var to = File.OpenWrite(target);
        var start = new byte[100];
        if (from.ReadAtLeast(start, start.Length, throwOnEndOfStream: false) < start.Length) return;
        // 1 stands for 65536.
        var pageSize = BinaryPrimitives.ReadUInt16BigEndian(start.AsSpan(PageSizeOffset)) is var size and not 1 ? size : 65536;
        // The donor may be damaged, too.
        if (pageSize < start.Length) return;
        var page = new byte[pageSize];
        from.Position = 0;
        from.ReadAtLeast(page, pageSize, throwOnEndOfStream: false);
        BinaryPrimitives.WriteInt32BigEndian(page.AsSpan(PageCountOffset), (int)(to.Length / pageSize));
        page.AsSpan(FreePagesOffset, 8).Clear();
        to.Write(page);
    }

    private bool TryOpen(string path, SqliteOpenMode mode)
    {
        var connection = new DatabaseConnection(path, mode);
        try
        {
            // Otherwise SQLite reads nothing of a file that has lost its end.
            connection.QueryValues<int>("PRAGMA writable_schema=ON");
            if (HasDives(connection))
            {
                Connection = connection;
                return true;
            }
        }
        catch (SqliteException ex) when (DataServicePatcher.IsFaultOfFile(ex))
        {
            LogManager.Trace($"{path} cannot be read: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }

        connection.Dispose();
        return false;
    }

    /// <summary>With the first page of another file a table may turn out to be a different one.</summary>
    private static bool HasDives(DatabaseConnection connection)
        => (connection.DoesTableExist<log_data>() && new DamagedTable(connection, typeof(log_data)).Read().SelectMany(rows => rows).Cast<log_data>()
                .Any(row => row.log_id.Length > 0 && LogDataDiscriminator.GetFormatHandler(row.format) is not null))
            || (connection.DoesTableExist<dive_logs>() && new DamagedTable(connection, typeof(dive_logs)).Read().SelectMany(rows => rows).Cast<dive_logs>()
                .Any(row => row.diveId.Length > 0 && row.startTimestamp > 0));
}
