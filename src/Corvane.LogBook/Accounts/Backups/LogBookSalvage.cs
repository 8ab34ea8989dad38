using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>Puts all that a damaged log book still holds into a new one.</summary>
/// <param name="damagedPath">A file that nobody else uses. It stays as it is.</param>
/// <param name="similar">Other log books of the account, which may tell how its tables are made.</param>
internal sealed class LogBookSalvage(string damagedPath, IReadOnlyList<string> similar, CancellationToken cancellation)
{
    private const int RowsAtOnce = 200;

    /// <summary>Dives whose details have lost the time of their last change.</summary>
    private readonly HashSet<string> _timeless = [];

    /// <summary>For each row's key the age of the newest version that was found.</summary>
    private readonly Dictionary<string, long> _newest = [];

    /// <summary>Dives that the file knows, whether or not they can be read.</summary>
    public HashSet<string> Dives { get; } = [];

    /// <summary>Whether the file may have had more dives than it still knows.</summary>
    public bool MayHaveLostDives { get; private set; }

    /// <summary>Dives whose notes are whole. There may be more in the new log book: dives that have lost theirs get new ones.</summary>
    public HashSet<string> Noted { get; } = [];

    /// <summary>Dives of whose notes a part is lost, or reads as rubbish.</summary>
    public HashSet<string> PartlyNoted { get; } = [];

    /// <summary>Whether a text has characters that no diver writes, but that damage leaves behind.</summary>
    public static bool IsGarbled(string? text) => text.AsSpan().ContainsAny('\uFFFD', '\0');

    public static bool IsGarbled(dive_details details)
        => typeof(dive_details).GetProperties().Select(property => property.GetValue(details)).Any(value => value is string or Utf8Text && IsGarbled(value.ToString()));

    /// <param name="target">Empty, and of the present version. What is read may be of an earlier one.</param>
    public void Fill(DatabaseConnection target)
    {
        var copy = target.DatabasePath + ".damaged";
        var isHalfWritten = DatabaseFile.FindCompanions(damagedPath).Count > 0;
        try
        {
            if (isHalfWritten) EndHalfWritten(copy);
            using var damaged = new DamagedDatabase(isHalfWritten ? copy : damagedPath, target, similar);
            // The changes may be those of another file, and have ruined this one.
            using var unchanged = WriteAheadLog.IsBeside(damagedPath) ? new DamagedDatabase(damagedPath, target, similar) : null;
            var version = ReadVersion(damaged);
            foreach (var table in DataServicePatcher.DatabaseTables)
            {
                _newest.Clear();
                // What surely belongs to the table comes last, and stays.
                var (strays, certain) = (damaged.ReadStrays(table), damaged.Read(table));
                if (unchanged is not null) (strays, certain) = (unchanged.ReadStrays(table).Concat(unchanged.Read(table)).Concat(strays).Concat(certain), []);
                foreach (var rows in strays.Chunk(RowsAtOnce)) Insert(target, TakePossible(FindCurrent(target, rows)));
                foreach (var rows in certain.Chunk(RowsAtOnce)) Insert(target, TakePossible(rows));
                if (table == typeof(log_data) || table == typeof(dive_details)) Dives.UnionWith(damaged.ReadKeys(table));
            }

            foreach (var (wrong, right) in DamagedKeys.Mend(target, damaged.ReadKeys)) Array.ForEach([Dives, Noted, PartlyNoted, _timeless], dives => Replace(dives, wrong, right));
            // The index may be lost, too.
            Dives.UnionWith(new LogDataTablePersistence(target).GetAllLogIds());
            // Older files have no logs, and current ones no older dives.
            Type[] tables = [typeof(log_data), typeof(dive_logs)];
            MayHaveLostDives = tables.Where(table => HasRows(damaged, table)).DefaultIfEmpty(tables[0]).Any(damaged.MayHaveLostKeys);

            target.InsertOrUpdateAll(_timeless.Select(id => DataServiceRepair.RepairDiveDetailsMeta(target, id)));
            // The steps from there to the present version are still to be done.
            target.Execute("DELETE FROM CVC_TableVersion WHERE DbVersion > ?", version);
        }
        finally
        {
            DatabaseFile.Delete(copy);
        }
    }

    private static int ReadVersion(DamagedDatabase damaged)
    {
        var steps = damaged.Read(typeof(CVC_TableVersion)).Concat(damaged.ReadStrays(typeof(CVC_TableVersion))).Select(row => ((CVC_TableVersion)row.Record).DbVersion).ToList();
        if (steps.Count == 0) return HasRows(damaged, typeof(log_data)) ? (int)DataService.CURRENT_DB_VERSION - 1 : 0;
        return steps.Max() <= DataService.CURRENT_DB_VERSION ? steps.Max() : throw new LaterVersionException();
    }

    private static void Replace(HashSet<string> dives, string wrong, string right)
    {
        if (dives.Remove(wrong)) dives.Add(right);
    }

    private static bool HasRows(DamagedDatabase damaged, Type table) => damaged.Read(table).Concat(damaged.ReadStrays(table)).Any();

    /// <summary>A change that was cut short is half in the file. What lies beside it has the rest, or what was there before, and SQLite puts that in.</summary>
    private void EndHalfWritten(string copy)
    {
        DatabaseFile.CopyAsItIs(damagedPath, copy);
        try
        {
            DatabaseFile.TakeInCompanions(copy);
        }
        catch (SqliteException ex) when (DataServicePatcher.IsFaultOfFile(ex))
        {
            LogManager.Trace($"{damagedPath} cannot be read by SQLite: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Leaves out what was deleted, and of what there is a newer version.</summary>
    private IEnumerable<DamagedRow> FindCurrent(DatabaseConnection target, DamagedRow[] rows)
    {
        var dives = rows.Select(row => (row.Record as log_data)?.log_id ?? (row.Record as dive_logs)?.diveId).OfType<string>();
        var deleted = LogBookRepair.FindDeleted(target, dives);
        foreach (var row in rows)
        {
            var (key, changed) = row.Record switch
            {
                log_data log => (log.log_id, log.modified_unixtime),
                dive_logs log => (log.diveId, 0),
                dive_details details => (details.DiveId, details.LastModified.Ticks),
                SyncV3MetadataDiveDetail times => (times.Id, times.LastModifiedServerTime.Ticks),
                _ => (null, 0L),
            };
            if (key is not null)
            {
                if (changed < Math.Max(_newest.GetValueOrDefault(key), deleted.GetValueOrDefault(key))) continue;
                _newest[key] = changed;
            }

            yield return row;
        }
    }

    private static void Insert(DatabaseConnection target, object[] rows)
    {
        try
        {
            target.InsertOrReplaceAll(rows);
        }
        catch (SqliteException ex) when (DataServicePatcher.IsFaultOfFile(ex))
        {
            if (rows.Length > 1) Array.ForEach(rows, row => Insert(target, [row]));
            else LogManager.Trace($"A row of {rows[0].GetType().Name} is damaged: {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }
    }

    private object[] TakePossible(IEnumerable<DamagedRow> rows) => [.. rows.Where(IsPossible).Select(row => row.Record)];

    private bool IsPossible(DamagedRow row)
    {
        cancellation.ThrowIfCancellationRequested();
        var record = row.Record;
        if (SQLLiteUtil.GetPrimaryKey(record.GetType()) is { } key && record.GetType().GetProperty(key)!.GetValue(record) is null or "") return false;
        switch (record)
        {
            // A part of a log is none.
            case log_data:
                return row.IsWhole;
            case dive_details details:
                var isWhole = row.IsWhole && !IsGarbled(details);
                (isWhole ? Noted : PartlyNoted).Add(details.DiveId);
                (isWhole ? PartlyNoted : Noted).Remove(details.DiveId);
                return true;
            case SyncV3MetadataDiveDetail times:
                if (JsonSerializingUtil.DeserializeJsonStringToObject<Dictionary<string, long>>(times.FieldTimeStampJson ?? "{}") is null) times.FieldTimeStampJson = "{}";
                _ = times.LastModifiedServerTime == default ? _timeless.Add(times.Id) : _timeless.Remove(times.Id);
                return true;
            default:
                return true;
        }
    }
}
