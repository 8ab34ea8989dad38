using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

internal static partial class DiveLogExternalDatabaseUtil
{
    public const string ERROR_IMPORT_DATABASE = "IMPORT_DB_ERROR";
    public const string ERROR_IMPORT_DATABASE_DETAILS = "IMPORT_DB_ERROR_DETAILS";
    public const string ERROR_IMPORT_DATABASE_DIVELOG = "ERROR_IMPORT_DATABASE_DIVELOG";
    public const string ERROR_IMPORT_DATABASE_CORRUPTMETA = "ERROR_IMPORT_DATABASE_CORRUPTMETA";
    public const string ERROR_IMPORT_DATABASE_CORRUPTSAMPLES = "ERROR_IMPORT_DATABASE_CORRUPTSAMPLES";

    /// <summary>
    /// Takes in the dives of another log book of the present version. Of a dive that both have, the better log stays and
    /// of each text the newer one. What is wrong with one dive is reported and stops no other.
    /// </summary>
    /// <param name="progress">Hears on any thread how many dives of how many are done.</param>
    public static async Task<ImportDiveLogLogDataReport> ImportCvcDatabaseAsync(
        string fromFilePath, DataService target, Action<int, int>? progress = null, CancellationToken cancellation = default)
    {
        var report = new ImportDiveLogLogDataReport();
        // The diver may open another account meanwhile.
        using var mine = new DataService(target.Connection.DatabasePath) { KeepDiveSites = target.KeepDiveSites };
        using var other = new DataService(fromFilePath);
        other.Connection.Cancellation = cancellation;
        string[] ids;
        try
        {
            ids = await other.GetAllIdsAsync();
        }
        catch (OperationCanceledException)
        {
            report.UserCancelled = true;
            return report;
        }

        progress.Raise(0, ids.Length);
        var import = await mine.UpsertLogDataAsync(ids, id => [ReadDive(other.Connection, id, report)], done => progress.Raise(done, ids.Length), cancellation);
        (report.IdsImported, report.NewIds, report.Replaced, report.CutLogs, report.StoreError) = (import.Ids, import.NewIds, import.Replaced, import.CutLogs, import.StoreError);
        report.UserCancelled = cancellation.IsCancellationRequested;
        if (report.UserCancelled || report.StoreError is not null) return report;

        try
        {
            await Task.Run(() => mine.Connection.AttachImportDatabase(fromFilePath, () =>
            {
                report.IdsImported = [.. import.Ids, .. CopyUnreadable(mine.Connection, import.Failures, report)];
                mine.Connection.DeleteAll<SyncV3MetadataDelete>(report.IdsImported);
                mine.Connection.DeleteAll<DeletedLogs>(report.IdsImported);
                ArrivedDiveComputers.TakeIn(mine.Connection, other.Connection);
                return true;
            }), CancellationToken.None);
        }
        catch (Exception ex)
        {
            report.Add(ERROR_IMPORT_DATABASE_DETAILS, "", ex);
        }

        return report;
    }

    internal static DeliveredLog ReadDive(DatabaseConnection other, string id, ImportDiveLogLogDataReport report)
    {
        var details = Try(ERROR_IMPORT_DATABASE_DETAILS, () => StoredDetails.Read(other, [id]).FirstOrDefault()?.ToDiveLogDetails());
        if (other.Find<log_data>(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row, isFromElsewhere: true) is { } dive) return new CopiedLog(row, dive, details);

        var summary = other.Find<dive_logs>(id) ?? throw new InvalidDataException("The log cannot be decoded.");
        var samples = Try(ERROR_IMPORT_DATABASE_CORRUPTSAMPLES, () => other.Query<dive_log_records>($"SELECT * FROM dive_log_records WHERE diveLogId=? ORDER BY id LIMIT {SampleLimit.MostSamples + 1}", id));
        SampleLimit.Check(samples?.Count ?? 0);
        var created = Try(ERROR_IMPORT_DATABASE_CORRUPTMETA, () => other.Find<SyncV3MetadataDiveLog>(id)?.LastModifiedServerTime);
        return ImportDiveUtil.ReadRows(
            summary, samples ?? [], details?.FileName, details, created is null ? 0 : DateTime.SpecifyKind(created.Value, DateTimeKind.Utc).ToUnixTimeStamp());

        T? Try<T>(string error, Func<T> read)
        {
            try
            {
                return read();
            }
            catch (Exception ex) when (ex is not OperationCanceledException)
            {
                report.Add(error, id, ex);
                return default;
            }
        }
    }

    /// <summary>Logs that cannot be decoded come as they are, unless there is one of the same dive: a later version may read them.</summary>
    private static List<string> CopyUnreadable(DatabaseConnection connection, IReadOnlyList<(string Id, Exception Error)> failures, ImportDiveLogLogDataReport report)
    {
        // A log on a damaged page cannot even be copied, and one that is too long must not be.
        string[] ids = [.. failures.Where(failure => failure.Error is not (SqliteException or DiveTooLongException)).Select(failure => failure.Id)];
        if (ids.Length > 0) connection.CopyImportTable(typeof(log_data), nameof(log_data.log_id), ids, orIgnore: true);
        var copied = connection.FindKeys<log_data>(ids);
        // The log book may have had a better one.
        report.Unreadable = new LogDataTablePersistence(connection).GetLogDataEnumerable(copied).Where(row => LogDataDiveLogRetrieval.TryGetDiveLog(row) is null)
            .ToDictionary(row => row.log_id, row => string.IsNullOrEmpty(row.file_name) ? row.log_id : row.file_name);
        if (copied.Count > 0)
        {
            connection.CopyImportTable(typeof(dive_details), nameof(dive_details.DiveId), copied, orIgnore: true);
            connection.CopyImportTable(typeof(SyncV3MetadataDiveDetail), nameof(SyncV3MetadataDiveDetail.Id), copied, orIgnore: true);
        }

        foreach (var (id, error) in failures.ExceptBy(copied, failure => failure.Id)) report.Add(ERROR_IMPORT_DATABASE_DIVELOG, id, error);
        return copied;
    }
}
