using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Fills a new log book with all that a damaged one and its backups still hold. The damaged one counts first. Of a backup
/// come only dives and notes that are missing by then, and what reads as rubbish: logs that no longer decode, and garbled notes.
/// </summary>
/// <param name="damagedPath">A file that nobody else uses; none when there is no file at all.</param>
/// <param name="backups">Newest first. They may be damaged, too.</param>
internal sealed class LogBookRepair(string? damagedPath, IReadOnlyList<string> backups, Action<int, int> progress, CancellationToken cancellation)
{
    private readonly RepairReport _report = new() { HasDamagedFile = damagedPath is not null };

    /// <summary>The backups that can be read.</summary>
    private readonly List<string> _backups = [];

    /// <summary>Dives that the damaged files know, whether or not they can be read.</summary>
    private readonly HashSet<string> _known = [];

    /// <summary>Dives with details that a diver may have written. Others have been made in this, for dives that had lost theirs.</summary>
    private readonly HashSet<string> _noted = [];

    /// <summary>Dives of whose notes only a part can be read.</summary>
    private readonly HashSet<string> _partlyNoted = [];

    /// <summary>Dives whose logs do not decode.</summary>
    private readonly HashSet<string> _broken = [];

    /// <param name="unsaved">Edits that the damaged file did not take.</param>
    public async Task<RepairReport> FillAsync(string newPath, IReadOnlyList<DiveLogDetails> unsaved)
    {
        await Task.Run(FindReadableBackups, cancellation);
        using var logBook = new DataService(newPath);
        await BringUpToDate(logBook);
        if (damagedPath is not null)
        {
            var salvage = await Salvage(damagedPath, logBook);
            _known.UnionWith(salvage.Dives);
            _noted.UnionWith(salvage.Noted);
            _partlyNoted.UnionWith(salvage.PartlyNoted);
            _report.MayHaveLostMore = salvage.MayHaveLostDives;
            await ConvertOldDives(logBook, progress);
        }

        var partly = StoredDetails.Read(logBook.Connection, _partlyNoted).ConvertAll(stored => stored.ToDiveLogDetails());
        await FindBrokenLogs(logBook.Connection, new LogDataTablePersistence(logBook.Connection).GetAllLogIds());
        _report.Kept = new LogDataTablePersistence(logBook.Connection).GetAllLogIds().Length - _broken.Count;
        foreach (var backup in _backups) await AddFrom(backup, logBook.Connection);
        await Task.Run(() => KeepNotesWithoutLog(logBook.Connection), cancellation);
        ForgetEditTimes(logBook.Connection);
        KeepNewerTexts(logBook.Connection, partly);

        var ids = new LogDataTablePersistence(logBook.Connection).GetAllLogIds().ToHashSet();
        await AddUnsaved(logBook, [.. unsaved.Where(details => ids.Contains(details.DiveID))]);
        _report.Lost.AddRange(NameDives(logBook.Connection, _known.Except(ids).Except(FindDeleted(logBook.Connection, _known).Keys).Union(_broken)));
        var withoutNotes = _known.Union(_partlyNoted).Intersect(ids).Except(_noted).Except(_broken).Except(unsaved.Select(details => details.DiveID));
        _report.WithoutNotes.AddRange(NameDives(logBook.Connection, withoutNotes));
        var check = await logBook.UpdateDbToMinVersionAsync();
        if (check.IntegrityResult != SQLLiteUtil.Sound) throw new InvalidDataException(check.IntegrityResult);
        return _report;
    }

    /// <summary>When the dives were deleted, in Unix seconds. On this installation that holds whatever the time of the log.</summary>
    internal static Dictionary<string, uint> FindDeleted(DatabaseConnection logBook, IEnumerable<string> diveIds)
    {
        var deleted = logBook.FindAll<SyncV3MetadataDelete>(diveIds).ToDictionary(deletion => deletion.Id, deletion => deletion.LastModifiedServerTime.ToUnixTimeStamp());
        foreach (var id in logBook.FindKeys<DeletedLogs>(diveIds)) deleted[id] = uint.MaxValue;
        return deleted;
    }

    private void FindReadableBackups()
    {
        foreach (var backup in backups)
        {
            if (DatabaseBackupUtil.FindObstacle(backup) is { } obstacle) _report.UnreadableBackups.Add((File.GetLastWriteTime(backup), obstacle.Message));
            else _backups.Add(backup);
        }
    }

    /// <summary>Removes no orphans, as opening a log book does: the dives of these details may still come from the backups.</summary>
    private static async Task BringUpToDate(DataService logBook)
    {
        var report = await DataServicePatcher.UpdateDbToMinVersionAsync(logBook.Connection, (_, _) => { });
        if (report.Exception is not null) throw new InvalidDataException(report.Message, report.Exception);
    }

    /// <param name="logBook">Empty, and of the present version.</param>
    private async Task<LogBookSalvage> Salvage(string damaged, DataService logBook)
    {
        var salvage = new LogBookSalvage(damaged, [.. _backups.Prepend(damagedPath).OfType<string>().Except([damaged])], cancellation);
        await Task.Run(() => salvage.Fill(logBook.Connection), cancellation);
        await BringUpToDate(logBook);
        return salvage;
    }

    /// <summary>The diver may have gone on writing about a dive of whose notes a part was damaged, after the backup that has them whole.</summary>
    private void KeepNewerTexts(DatabaseConnection logBook, IReadOnlyCollection<DiveLogDetails> partly)
    {
        var whole = StoredDetails.Read(logBook, _noted.Intersect(partly.Select(written => written.DiveID))).ToDictionary(stored => stored.DiveId, stored => stored.ToDiveLogDetails());
        foreach (var written in partly)
        {
            if (!whole.TryGetValue(written.DiveID, out var details)) continue;
            foreach (var field in DetailsField.All.Where(field => field.Of(written).Timestamp > field.Of(details).Timestamp))
            {
                if (field.Of(written).Value is not { Length: > 0 } text || LogBookSalvage.IsGarbled(text)) continue;
                field.Set(details, field.Of(written));
                if (field.Name == nameof(DiveLogDetails.DateAndTime)) details.DiveDate = written.DiveDate;
            }
        }

        DetailsChange.Write(logBook, [.. whole.Values.Select(details => new DetailsChange(details))]);
    }

    /// <summary>Text by text: the diver may have edited a dive whose other notes only a backup has.</summary>
    private static async Task AddUnsaved(DataService logBook, IReadOnlyCollection<DiveLogDetails> unsaved)
    {
        var stored = (await logBook.GetDiveLogDetailsByIdsAsync([.. unsaved.Select(edited => edited.DiveID)])).ToDictionary(details => details.DiveID);
        foreach (var edited in unsaved) DetailsMerge.Merge(stored[edited.DiveID], edited, new(() => FindFacts(edited.DiveID)), isMineLater: false);
        await logBook.AddOrUpdateDiveLogDetailsAsync(stored.Values);

        RecordedFacts? FindFacts(string id)
            => logBook.LogDataTablePersistence.GetLogData(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive ? RecordedFacts.Of(dive) : null;
    }

    private async Task ConvertOldDives(DataService logBook, Action<int, int> report)
    {
        var conversion = new OldDivesConversion(logBook) { KeepsCopy = false };
        await conversion.Run((ids, read, stop) => logBook.UpsertLogDataAsync(ids, read, cancellation: stop), report, cancellation);
    }

    private Task FindBrokenLogs(DatabaseConnection logBook, string[] ids)
        => Task.Run(() => _broken.UnionWith(HiddenDamage.FindBrokenLogs(logBook, ids, done => progress(done, ids.Length), cancellation)), cancellation);

    private async Task AddFrom(string backup, DatabaseConnection logBook)
    {
        cancellation.ThrowIfCancellationRequested();
        var copy = logBook.DatabasePath + ".backup";
        try
        {
            var salvage = await CopyReadable(backup, copy);
            var (missing, whole, notes) = await Task.Run(() => Merge(copy, salvage, logBook), cancellation);
            if (salvage is not null) _known.UnionWith(salvage.Dives);
            await FindBrokenLogs(logBook, missing);
            var dives = whole.Concat(missing.Except(_broken)).ToHashSet();
            var others = notes.Except(dives).Count();
            if (dives.Count + others > 0) _report.FromBackups.Add((File.GetLastWriteTime(backup), dives.Count, others));
        }
        catch (LaterVersionException)
        {
            LogManager.Trace($"{backup} is of a later version.", LogManager.LOGLEVEL.WARNING);
        }
        catch (SqliteException ex) when (ex.IsInUse())
        {
            throw LockFile.InUse(backup);
        }
        finally
        {
            PatientFile.Delete(copy);
        }
    }

    /// <summary>Makes a sound log book of the present version out of a backup. Answers what was salvaged if that is damaged.</summary>
    private async Task<LogBookSalvage?> CopyReadable(string backup, string copy)
    {
        var isDamaged = DatabaseBackupUtil.IsCorrupt(backup);
        if (!isDamaged) DatabaseFile.Copy(backup, copy);
        using var logBook = new DataService(copy);
        logBook.Connection.Cancellation = cancellation;
        if (DataServicePatcher.IsOfLaterVersion(logBook.Connection)) throw new LaterVersionException();
        await BringUpToDate(logBook);
        var salvage = isDamaged ? await Salvage(backup, logBook) : null;
        await ConvertOldDives(logBook, (_, _) => { });
        return salvage;
    }

    /// <summary>Answers the dives that have come, those whose logs decode again, and those with notes from the backup.</summary>
    /// <param name="backup">A copy of it, which is sound.</param>
    private (string[] Missing, string[] Whole, string[] Notes) Merge(string backup, LogBookSalvage? salvage, DatabaseConnection logBook) => logBook.AttachImportDatabase(backup, () =>
    {
        using var source = new DataService(backup);
        var theirs = new LogDataTablePersistence(source.Connection).GetLogDataSyncInfo().ToDictionary(log => log.log_id);
        var mine = new LogDataTablePersistence(logBook).GetAllLogIds().ToHashSet();
        // Without a log, notes are what is left of a deleted dive, unless the log was lost.
        string[] noted = salvage is null ? [.. theirs.Keys] : [.. salvage.Noted, .. salvage.PartlyNoted];

        // What was deleted by the time of the backup stays so, but for dives that came back later.
        CopyDeletions<DeletedLogs>(nameof(DeletedLogs.DiveID));
        CopyDeletions<SyncV3MetadataDelete>(nameof(SyncV3MetadataDelete.Id));
        var deleted = FindDeleted(logBook, theirs.Keys.Union(noted));
        string[] missing = [.. theirs.Values.Where(log => !mine.Contains(log.log_id) && deleted.GetValueOrDefault(log.log_id) <= log.modified_unixtime).Select(log => log.log_id)];
        string[] whole = [.. new LogDataTablePersistence(source.Connection).GetLogData(_broken).Where(HiddenDamage.Decodes).Select(row => row.log_id)];
        string[] added = [.. missing, .. whole];
        // As they are: with new times, dives that were deleted elsewhere would come back everywhere.
        if (added.Length > 0) logBook.CopyImportTable(typeof(log_data), nameof(log_data.log_id), added);
        _broken.ExceptWith(whole);

        mine.UnionWith(missing);
        string[] known = [.. noted.Where(id => mine.Contains(id) || !(theirs.ContainsKey(id) || deleted.ContainsKey(id)))];
        var details = StoredDetails.Read(source.Connection, known.Except(_noted))
            .ToLookup(stored => !LogBookSalvage.IsGarbled(stored) && salvage?.PartlyNoted.Contains(stored.DiveId) is not true, stored => stored.DiveId);
        string[] notes = [.. details[true], .. details[false].Except(_partlyNoted)];
        if (notes.Length > 0)
        {
            logBook.CopyImportTable(typeof(dive_details), nameof(dive_details.DiveId), notes);
            logBook.CopyImportTable(typeof(SyncV3MetadataDiveDetail), nameof(SyncV3MetadataDiveDetail.Id), notes);
            _noted.UnionWith(details[true]);
            _partlyNoted.UnionWith(details[false]);
            _partlyNoted.ExceptWith(_noted);
        }

        // Older edit times are better than none, which every other text would win against.
        if (known.Length > 0) logBook.CopyImportTable(typeof(SyncV3MetadataDiveDetail), nameof(SyncV3MetadataDiveDetail.Id), known, orIgnore: true);

        foreach (var table in DiveLogExternalDatabaseUtil.DiveComputerTables) logBook.CopyImportTable(table, nameof(StoredDiveComputer.SerialNumber), orIgnore: true);
        return (missing, whole, notes);

        void CopyDeletions<T>(string key) where T : class
        {
            string[] ids = [.. source.Connection.QueryValues<string>($"SELECT \"{key}\" FROM {typeof(T).Name}").OfType<string>().Except(_known)];
            if (ids.Length > 0) logBook.CopyImportTable(typeof(T), key, ids, orIgnore: true);
        }
    });

    /// <summary>
    /// Without a log, notes would count as what is left of a deleted dive. They get one that says no more than they do, and so
    /// do those whose log says nothing any more.
    /// </summary>
    private void KeepNotesWithoutLog(DatabaseConnection logBook)
    {
        var ids = logBook.QueryValues<string>("SELECT DiveId FROM dive_details WHERE DiveId NOT IN (SELECT log_id FROM log_data)").OfType<string>().ToList();
        string[] silent = [.. new LogDataTablePersistence(logBook).GetLogDataEnumerable([.. _broken.Where(id => _noted.Contains(id) || _partlyNoted.Contains(id))])
            .Where(row => LogDataDiscriminator.Knows(row) && LogDataDiveLogRetrieval.TryGetDiveLog(row) is null).Select(row => row.log_id)];
        string[] kept = [.. ids.Except(FindDeleted(logBook, ids).Keys), .. silent];
        logBook.InsertOrReplaceAll(StoredDetails.Read(logBook, kept).ConvertAll(stored => LogFromNotes.Make(stored.ToDiveLogDetails())));
        _broken.ExceptWith(silent);
        _report.WithoutLog.AddRange(NameDives(logBook, kept));
    }

    /// <summary>What is left of notes must not win against whole ones in the cloud.</summary>
    private void ForgetEditTimes(DatabaseConnection logBook) => logBook.InsertOrUpdateAll(logBook.FindKeys<SyncV3MetadataDiveDetail>(_partlyNoted).ConvertAll(id =>
    {
        var times = DataServiceRepair.RepairDiveDetailsMeta(logBook, id);
        times.FieldTimeStamps = [];
        return times;
    }));

    /// <summary>Names dives by number and start. Where no notes are left, the key of the dive ends with its start.</summary>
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
