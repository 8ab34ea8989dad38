using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveSync;

/// <summary>The reasons for which a sync fails, by the codes that support knows.</summary>
internal static class CloudSyncFailureReasons
{
    private const int SQLITE_IOERR = 10;

    public static SyncFailureReason CouldNotSendDiveToCloud() => new(1, "Could Not Send Dive To Cloud");

    public static SyncFailureReason CouldNotDeleteDiveFromCloud() => new(2, "Could Not Delete Dive From Cloud");

    public static SyncFailureReason CouldNotUpdateCloudCache() => new(3, "Could Not Update Cloud Cache");

    public static SyncFailureReason CouldNotGetDiveSummaries() => new(4, "Could Not Get Dive Summaries");

    public static SyncFailureReason VersionTooOld() => new(
        5,
        "This Version of Corvane Cloud is too old to sync. Please update your copy. ",
        "I'm sorry, but this version of Corvane Cloud is too old to sync. Please update your copy. ");

    public static SyncFailureReason ExceptionError(Exception exception) => new(6, exception.ToString(), "There was an error updating. Please try again.");

    public static SyncFailureReason NetworkUnavailable() => new(10, CloudAnswer.NetworkUnavailable, "I'm sorry, but the network is unavailable.");

    public static SyncFailureReason LogBookDamaged(Exception damage) => new(17, damage.ToString(), damage.Message);

    /// <summary>Tells a disk that fails from a database that does.</summary>
    public static SyncFailureReason SQLError(SqliteException exception)
    {
        var isOfDisk = exception.SqliteErrorCode == SQLITE_IOERR || exception.Message.Contains("IO ", StringComparison.Ordinal);
        return new(
            isOfDisk ? 16 : 15,
            isOfDisk ? "SQL IO Error" : "SQL Error",
            $"I'm sorry, but there is an error writing to your database.\nPlease contact Tech support at {UrlSource.SupportEmail}");
    }
}
