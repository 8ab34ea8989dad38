using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Store;

/// <summary>What keeps a log book from being written, in words for the diver.</summary>
public static class WriteObstacle
{
    /// <summary>What Linux and macOS, and Windows, say of a full disk.</summary>
    private static readonly int[] DiskFull = [28, unchecked((int)0x80070070), unchecked((int)0x80070027)];

    public static string Describe(Exception ex) => ex switch
    {
        SqliteException { SqliteErrorCode: SQLITE_FULL } => LocalizeHelper.Get("file/disk_full"),
        IOException when DiskFull.Contains(ex.HResult) => LocalizeHelper.Get("file/disk_full"),
        SqliteException { SqliteErrorCode: SQLITE_BUSY or SQLITE_LOCKED } => LocalizeHelper.Get("file/log_book_in_use"),
        SqliteException { SqliteErrorCode: SQLITE_READONLY or SQLITE_CANTOPEN or SQLITE_PERM } => LocalizeHelper.Get("file/log_book_read_only"),
        _ => ex.Message,
    };
}
