using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Fills a new log book with all that a damaged one and its backups still hold. The damaged one counts first. Of a backup
/// come only dives and notes that are missing by then, and logs that no longer decode: a lost page can read as rubbish.
/// </summary>
/// <param name="damagedPath">A copy that nobody else uses; none when there is no file at all.</param>
/// <param name="backups">Newest first.</param>
internal sealed class LogBookRepair(string? damagedPath, IReadOnlyList<string> backups, Action<int, int> progress, CancellationToken cancellation)
{
    private readonly RepairReport _report = new() { HasDamagedFile = damagedPath is not null };

    /// <summary>Dives that the damaged file knows, whether or not they can be read.</summary>
    private readonly HashSet<string> _known = [];

    /// <summary>Dives with details that a diver may have written. Others have been made in this, for dives that had lost theirs.</summary>
    private readonly HashSet<string> _noted = [];

    /// <summary>Dives whose details have lost the time of their last change.</summary>
    private readonly List<string> _timeless = [];

    /// <param name="unsaved">Edits that the damaged file did not take.</param>
    public async Task<RepairReport> FillAsync(string newPath, IReadOnlyList<DiveLogDetails> unsaved)
    {
        using var logBook = new DataService(newPath);
        await BringUpToDate(logBook);
        await Task.Run(() => Salvage(logBook.Connection), cancellation);
        await BringUpToDate(logBook);
        var conversion = new OldDivesConversion(logBook) { KeepsCopy = false };
        await conversion.Run((ids, read, stop) => logBook.UpsertLogDataAsync(ids, read, cancellation: stop), progress, cancellation);

        var broken = await Task.Run(() => FindBrokenLogs(logBook.Connection), cancellation);
        _report.Kept = new LogDataTablePersistence(logBook.Connection).GetAllLogIds().Length - broken.Count;
        foreach (var backup in backups) await AddFrom(backup, logBook.Connection, broken);
        await Task.Run(() => KeepNotesWithoutLog(logBook.Connection), cancellation);

        var ids = new LogDataTablePersistence(logBook.Connection).GetAllLogIds().ToHashSet();
        await logBook.AddOrUpdateDiveLogDetailsAsync([.. unsaved.Where(details => ids.Contains(details.DiveID))]);
        _report.Lost.AddRange(NameDives(logBook.Connection, _known.Except(ids).Except(FindDeleted(logBook.Connection, _known).Keys).Union(broken)));
        var check = await logBook.UpdateDbToMinVersionAsync();
        if (check.IntegrityResult != SQLLiteUtil.Sound) throw new InvalidDataException(check.IntegrityResult);
        return _report;
    }

    /// <summary>Without what opening a log book also does: details are no orphans before the dives have come from the backups.</summary>
    private static async Task BringUpToDate(DataService logBook)
    {
        var report = await DataServicePatcher.UpdateDbToMinVersionAsync(logBook.Connection, (_, _) => { });
        if (report.Exception is not null) throw new InvalidDataException(report.Message, report.Exception);
    }

    private void Salvage(DatabaseConnection target)
    {
        if (damagedPath is null) return;
        using var damaged = new DamagedLogBook(damagedPath, [.. backups, target.DatabasePath]);
        if (damaged.Connection is not { } source) return;
        source.Cancellation = cancellation;
        var version = ReadVersion(source);
        foreach (var table in DataServicePatcher.DatabaseTables.Where(table => source.DoesTableExist(table.Name)))
        {
            var rows = new DamagedTable(source, table);
            foreach (var some in rows.Read()) Insert(target, [.. some.Where(IsPossible)]);
            if (table == typeof(log_data) || table == typeof(dive_details)) _known.UnionWith(rows.ReadKeys());
        }

        target.InsertOrUpdateAll(_timeless.ConvertAll(id => DataServiceRepair.RepairDiveDetailsMeta(target, id)));
        // The steps from there to the present version are still to be done.
        target.Execute("DELETE FROM CVC_TableVersion WHERE DbVersion > ?", version);
    }

    private static int ReadVersion(DatabaseConnection source)
    {
        var versions = source.DoesTableExist<CVC_TableVersion>()
            ? new DamagedTable(source, typeof(CVC_TableVersion)).Read().SelectMany(rows => rows).Cast<CVC_TableVersion>().Select(step => step.DbVersion).ToList()
            : [];
        if (versions.Count == 0) return source.DoesTableExist<log_data>() ? (int)DataService.CURRENT_DB_VERSION - 1 : 0;
        return versions.Max() <= DataService.CURRENT_DB_VERSION ? versions.Max() : throw new LaterVersionException();
    }

    private bool IsPossible(object row)
    {
        if (SQLLiteUtil.GetPrimaryKey(row.GetType()) is { } key && row.GetType().GetProperty(key)!.GetValue(row) is null or "") return false;
        if (row is dive_details details && !HasGarbledText(details)) _noted.Add(details.DiveId);
        if (row is not SyncV3MetadataDiveDetail times) return true;
        if (JsonSerializingUtil.DeserializeJsonStringToObject<Dictionary<string, long>>(times.FieldTimeStampJson ?? "{}") is null) times.FieldTimeStampJson = "{}";
        if (times.LastModifiedServerTime == default) _timeless.Add(times.Id);
        return true;
    }

    /// <summary>No diver writes these letters.</summary>
    private static bool HasGarbledText(dive_details details)
        => typeof(dive_details).GetProperties().Select(property => property.GetValue(details))
            .Any(value => value is string or Utf8Text && value.ToString().AsSpan().ContainsAny('\uFFFD', '\0'));

    private static void Insert(DatabaseConnection target, List<object> rows)
    {
        try
        {
            target.InsertOrReplaceAll(rows);
        }
        catch (SqliteException ex) when (DataServicePatcher.IsFaultOfFile(ex))
        {
            if (rows.Count > 1) rows.ForEach(row => Insert(target, [row]));
            else LogManager.Trace($"A row of {rows[0].GetType().Name} is damaged: {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }
    }

    /// <summary>Decodes every sample, which alone shows that a log is whole.</summary>
    private HashSet<string> FindBrokenLogs(DatabaseConnection logBook)
    {
        var logs = new LogDataTablePersistence(logBook);
        var ids = logs.GetAllLogIds();
        var (done, broken) = (0, new List<string>());
        Parallel.ForEach(ids.Chunk(50), new ParallelOptions { CancellationToken = cancellation }, some =>
        {
            string[] unreadable = [.. logs.GetLogData(some).Where(row => !Decodes(row)).Select(row => row.log_id)];
            lock (broken)
            {
                broken.AddRange(unreadable);
                progress(done += some.Length, ids.Length);
            }
        });
        return [.. broken];
    }

    private static bool Decodes(log_data row)
    {
        try
        {
            return LogDataDiveLogRetrieval.GetDiveLog(row) is { } dive && dive.DiveLogSamples.Count >= 0;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The log {row.log_id} is damaged: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    }

    /// <param name="broken">Logs that do not decode. Those that the backup has whole leave the list.</param>
    private async Task AddFrom(string backup, DatabaseConnection logBook, HashSet<string> broken)
    {
        cancellation.ThrowIfCancellationRequested();
        if (DatabaseBackupUtil.IsCorrupt(backup)) return;
        var copy = logBook.DatabasePath + ".backup";
        try
        {
            DatabaseFile.Copy(backup, copy);
            using (var older = new DataService(copy))
            {
                if (DataServicePatcher.IsOfLaterVersion(older.Connection)) return;
                await BringUpToDate(older);
                var conversion = new OldDivesConversion(older) { KeepsCopy = false };
                await conversion.Run((ids, read, stop) => older.UpsertLogDataAsync(ids, read, cancellation: stop), (_, _) => { }, cancellation);
            }

            var (dives, notes) = await Task.Run(() => Merge(copy, logBook, broken), cancellation);
            if (dives + notes > 0) _report.FromBackups.Add((File.GetLastWriteTime(backup), dives, notes));
        }
        finally
        {
            File.Delete(copy);
        }
    }

    /// <summary>Answers how many dives have come, and of how many others the notes.</summary>
    private (int Dives, int Notes) Merge(string backup, DatabaseConnection logBook, HashSet<string> broken) => logBook.AttachImportDatabase(backup, () =>
    {
        using var source = new DataService(backup);
        var theirs = new LogDataTablePersistence(source.Connection).GetLogDataSyncInfo().ToDictionary(log => log.log_id);
        var mine = new LogDataTablePersistence(logBook).GetAllLogIds().ToHashSet();

        // What was deleted by the time of the backup stays so, but for dives that came back later.
        CopyDeletions<DeletedLogs>(nameof(DeletedLogs.DiveID));
        CopyDeletions<SyncV3MetadataDelete>(nameof(SyncV3MetadataDelete.Id));
        var deleted = FindDeleted(logBook, theirs.Keys);
        string[] missing = [.. theirs.Values.Where(log => !mine.Contains(log.log_id) && deleted.GetValueOrDefault(log.log_id) <= log.modified_unixtime).Select(log => log.log_id)];
        string[] whole = [.. new LogDataTablePersistence(source.Connection).GetLogData(broken).Where(Decodes).Select(row => row.log_id)];
        string[] added = [.. missing, .. whole];
        // As they are: with new times, dives that were deleted elsewhere would come back everywhere.
        if (added.Length > 0) logBook.CopyImportTable(typeof(log_data), nameof(log_data.log_id), added);
        broken.ExceptWith(whole);

        mine.UnionWith(missing);
        string[] known = [.. theirs.Keys.Where(mine.Contains)];
        string[] notes = [.. source.Connection.FindKeys<dive_details>(known.Except(_noted))];
        if (notes.Length > 0)
        {
            logBook.CopyImportTable(typeof(dive_details), nameof(dive_details.DiveId), notes);
            logBook.CopyImportTable(typeof(SyncV3MetadataDiveDetail), nameof(SyncV3MetadataDiveDetail.Id), notes);
            _noted.UnionWith(notes);
        }

        // Older edit times are better than none, which every other text would win against.
        if (known.Length > 0) logBook.CopyImportTable(typeof(SyncV3MetadataDiveDetail), nameof(SyncV3MetadataDiveDetail.Id), known, orIgnore: true);

        foreach (var table in DiveLogExternalDatabaseUtil.DiveComputerTables) logBook.CopyImportTable(table, nameof(StoredDiveComputer.SerialNumber), orIgnore: true);
        return (added.Length, notes.Except(added).Count());

        void CopyDeletions<T>(string key) where T : class
        {
            string[] ids = [.. source.Connection.QueryValues<string>($"SELECT \"{key}\" FROM {typeof(T).Name}").OfType<string>().Except(_known)];
            if (ids.Length > 0) logBook.CopyImportTable(typeof(T), key, ids, orIgnore: true);
        }
    });

    /// <summary>When the dives were deleted, in Unix seconds. On this installation that holds whatever the time of the log.</summary>
    private static Dictionary<string, uint> FindDeleted(DatabaseConnection logBook, IEnumerable<string> diveIds)
    {
        var deleted = logBook.FindAll<SyncV3MetadataDelete>(diveIds).ToDictionary(deletion => deletion.Id, deletion => deletion.LastModifiedServerTime.ToUnixTimeStamp());
        foreach (var id in logBook.FindKeys<DeletedLogs>(diveIds)) deleted[id] = uint.MaxValue;
        return deleted;
    }

    /// <summary>Without a log, notes would count as what is left of a deleted dive. They get one that says no more than they do.</summary>
    private void KeepNotesWithoutLog(DatabaseConnection logBook)
    {
        var ids = logBook.QueryValues<string>("SELECT DiveId FROM dive_details WHERE DiveId NOT IN (SELECT log_id FROM log_data)").OfType<string>().ToList();
        string[] kept = [.. ids.Except(FindDeleted(logBook, ids).Keys)];
        logBook.InsertOrReplaceAll(StoredDetails.Read(logBook, kept).ConvertAll(stored => LogFromNotes.Make(stored.ToDiveLogDetails())));
        _report.WithoutLog.AddRange(NameDives(logBook, kept));
    }

    /// <summary>By number and start. Where no notes are left, the key of the dive ends with its start.</summary>
    private static IEnumerable<string> NameDives(DatabaseConnection logBook, IEnumerable<string> diveIds)
    {
        const int digitsOfUnixTime = 10;
        string[] ids = [.. diveIds];
        var details = StoredDetails.Read(logBook, ids).ToDictionary(stored => stored.DiveId);
        return ids.Select(id => details.TryGetValue(id, out var stored)
            ? $"{stored.DiveNumber}  {Format(stored.DiveDate)}"
            : uint.TryParse(id.AsSpan(Math.Max(0, id.Length - digitsOfUnixTime)), CultureInfo.InvariantCulture, out var start) ? Format(DateTimeExtensions.FromUnixTime(start)) : id);

        static string Format(DateTime start) => UnitFormatter.FormatDateTimeString(start, Settings.TimeFormat, Settings.DateFormat);
    }
}
