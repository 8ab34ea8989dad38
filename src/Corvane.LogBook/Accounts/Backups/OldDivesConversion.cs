using System.Runtime.ExceptionServices;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Gives the dives of older installations, which lie in rows of their own kind, raw logs like all others. The old rows of a
/// dive go when its log is stored, so whatever stops this, the next opening of the log book goes on.
/// </summary>
/// <param name="logBook">Sound, and of the present version.</param>
internal sealed class OldDivesConversion(DataService logBook)
{
    /// <summary>Size of a batch, small enough for the diver to see progress.</summary>
    private const int DivesAtOnce = 100;

    /// <summary>Stores the logs that are read from these dives, as <see cref="DataService"/> and <see cref="ILocalCache"/> do.</summary>
    public delegate Task<LogImport<string>> Store(IReadOnlyCollection<string> diveIds, Func<string, IEnumerable<DeliveredLog>> read, CancellationToken cancellation);

    /// <summary>Whether the log book is copied before the conversion. A file that is itself a copy needs none.</summary>
    public bool KeepsCopy { get; init; } = true;

    /// <summary>Whether there are such dives in a log book that this version may change.</summary>
    public bool IsNeeded() => OldDives.Find(logBook.Connection).Length > 0 && !DataServicePatcher.IsOfLaterVersion(logBook.Connection);

    /// <summary>Answers the dives that stay as they are, because they cannot be read. Fails on a full disk, for example.</summary>
    /// <param name="progress">Hears how many dives of how many are done.</param>
    public Task<IReadOnlyList<string>> Run(Store store, Action<int, int> progress, CancellationToken cancellation) => Task.Run<IReadOnlyList<string>>(
        async () =>
        {
            if (!IsNeeded()) return [];
            Settings.IsMigrating = true;
            try
            {
                if (KeepsCopy) KeepCopy();
                return await ConvertAll(store, progress, cancellation);
            }
            finally
            {
                Settings.IsMigrating = false;
            }
        },
        cancellation);

    private async Task<IReadOnlyList<string>> ConvertAll(Store store, Action<int, int> progress, CancellationToken cancellation)
    {
        var ids = OldDives.Find(logBook.Connection);
        var (done, failed) = (0, new List<string>());
        foreach (var batch in ids.Chunk(DivesAtOnce))
        {
            progress(done, ids.Length);
            failed.AddRange(await Convert(batch, store, cancellation));
            done += batch.Length;
        }

        return failed;
    }

    private async Task<IReadOnlyList<string>> Convert(string[] ids, Store store, CancellationToken cancellation)
    {
        var stored = new LogDataTablePersistence(logBook.Connection).GetLogDataEnumerable(ids)
            .Where(row => LogDataDiveLogRetrieval.TryGetDiveLog(row) is not null).Select(row => row.log_id).ToHashSet();
        var import = await store([.. ids.Except(stored)], Read, cancellation);
        if (import.StoreError is { } error) ExceptionDispatchInfo.Throw(error);
        // Some may not have been begun.
        cancellation.ThrowIfCancellationRequested();
        foreach (var (id, reason) in import.Failures) LogManager.Trace($"The dive {id} cannot be converted: {reason}", LogManager.LOGLEVEL.ERROR);
        string[] failed = [.. import.Failures.Select(failure => failure.Source).Distinct()];
        await DataService.Write(logBook.Connection, file => DeleteOldRows(file, [.. ids.Except(failed)]));
        return failed;
    }

    private IEnumerable<DeliveredLog> Read(string id)
    {
        var report = new ImportDiveLogLogDataReport();
        var log = DiveLogExternalDatabaseUtil.ReadDive(logBook.Connection, id, report);
        // A dive that is read without its samples or notes must not lose its old rows.
        return report.Exceptions.Find(error => error.Message != DiveLogExternalDatabaseUtil.ERROR_IMPORT_DATABASE_CORRUPTMETA) is { } error
            ? throw error
            : [log with { IsMoved = true, CreatedUnixTime = log.CreatedUnixTime == 0 ? GetStart(id) : log.CreatedUnixTime }];
    }

    /// <summary>The earliest time at which a dive that was never synced can have come in.</summary>
    private uint GetStart(string id) => (uint)(logBook.Connection.Find<dive_logs>(id)?.startTimestamp ?? 0);

    private static void DeleteOldRows(DatabaseConnection file, string[] ids)
    {
        file.DeleteAll<dive_logs>(ids);
        foreach (var (placeholders, values) in SQLLiteUtil.GetINConditionBatches(ids))
            file.Execute($"DELETE FROM dive_log_records WHERE diveLogId IN ({placeholders})", values);
    }

    /// <summary>The log book as it was before the first attempt. Support can bring back from it what a conversion got wrong.</summary>
    private void KeepCopy()
    {
        var path = logBook.Connection.DatabasePath;
        if (!File.Exists(Path.ChangeExtension(path, "gzip")) && !File.Exists(path + ".backup")) DatabaseFile.CreateCompressedBackup(path);
    }
}
