using System.Runtime.ExceptionServices;
using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>All dives of a log book, or why there are none.</summary>
internal sealed record LogBookContents(IReadOnlyList<DiveLog> Dives, LoadDivesReport Report);

/// <summary>Opens the file of a log book: has it looked after, once, and reads its dives.</summary>
internal sealed class LogBookOpening(DataService store, ILogBookCare care)
{
    /// <summary>The file that has been looked after, and what was found.</summary>
    private volatile CheckedFile? _checked;

    /// <summary>What is being read before anybody has asked for it, and from which file.</summary>
    private (DatabaseConnection File, Task<LogBookContents> Contents)? _ahead;

    /// <summary>The open file was checked, and not all that is damaged could be mended.</summary>
    private bool IsDamaged => _checked is { Report.IsSound: false } file && file.File == store.Connection;

    public void ReadAhead(Action<int, int> progress, CancellationToken cancellation)
        => _ahead = (store.Connection, Task.Run(() => ReadAsync(progress, cancellation)));

    /// <summary>What is being read ahead, once; none when another file is open by now.</summary>
    public Task<LogBookContents>? TakeAhead()
    {
        var contents = _ahead is { } ahead && ahead.File == store.Connection ? ahead.Contents : null;
        ForgetAhead();
        return contents;
    }

    public void ForgetAhead() => _ahead = null;

    /// <summary>What goes wrong stands in the report. Only a cancelled call fails.</summary>
    /// <param name="progress">Hears on any thread how many dives of how many are read.</param>
    public async Task<LogBookContents> ReadAsync(Action<int, int> progress, CancellationToken cancellation)
    {
        var report = new LoadDivesReport();
        try
        {
            cancellation.ThrowIfCancellationRequested();
            if (_checked?.File != store.Connection && !IsUpToDate())
            {
                var care = await BringInOrder([], cancellation);
                report.Code = care.Code;
                if (care.Exception is not null) throw new DamagedLogBookException(care.Exception);
            }

            var (dives, result) = await store.GetDiveLogsAsync(await store.GetAllIdsAsync(), progress, cancellation: cancellation);
            LockDamagedNotes(dives);
            return new(dives, result);
        }
        catch (Exception ex) when (!cancellation.IsCancellationRequested)
        {
            report.Exception = ex;
            return new([], report);
        }
    }

    /// <summary>
    /// Checks the whole file, and then stores what the load has worked out. The check takes as long as reading the dives, so the diver
    /// sees these first.
    /// </summary>
    /// <returns>The dives that have to be read again.</returns>
    public async Task<IReadOnlyList<string>> LookAfterFile(LoadDivesReport load, CancellationToken cancellation)
    {
        try
        {
            IReadOnlyList<string> changed = [];
            if (_checked?.File != store.Connection)
            {
                var report = await BringInOrder(load.FailedIds, cancellation);
                if (report.Exception is not null) ExceptionDispatchInfo.Throw(report.Exception);
                if (report.IsMended) return [.. load.DiveLogIds.Union(await store.GetAllIdsAsync())];
                changed = [.. report.ChangedDives, .. report.DamagedNotes];
            }

            if (IsDamaged) changed = [.. changed, .. await store.FindHiddenIdsAsync(load.DiveLogIds)];
            return [.. changed.Union(await StoreWorkedOut(load, cancellation))];
        }
        catch (Exception ex) when (!cancellation.IsCancellationRequested)
        {
            LogManager.Trace($"The dives could be read, but the file is not in order: {ex}", LogManager.LOGLEVEL.ERROR);
            return [];
        }
    }

    /// <summary>
    /// Why nothing may come into the open log book; none while that is whole. In a damaged one, what comes in could take the place of
    /// what only a repair finds.
    /// </summary>
    public async Task<Exception?> FindDamage()
    {
        try
        {
            var report = _checked is { } file && file.File == store.Connection ? file.Report : await BringInOrder([], CancellationToken.None);
            return report.IsWhole ? null : new DamagedLogBookException(new InvalidDataException("profile/log_book_damaged", report.Exception));
        }
        catch (Exception ex) when (ex is SqliteException or IOException or UnauthorizedAccessException)
        {
            return ex;
        }
    }

    /// <summary>Reads dives of the open log book anew, and stores what is worked out in this.</summary>
    /// <returns>The dives that are there, and those that are not, or not any more.</returns>
    public async Task<(IReadOnlyList<DiveLog> Found, IReadOnlyList<string> Gone)> ReadAgain(IReadOnlyCollection<string> diveIds)
    {
        var (dives, load) = await store.GetDiveLogsAsync(diveIds, findsHidden: IsDamaged);
        if (await StoreWorkedOut(load, CancellationToken.None) is { Count: > 0 } changed)
        {
            diveIds = [.. diveIds.Union(changed)];
            (dives, _) = await store.GetDiveLogsAsync(diveIds);
        }

        LockDamagedNotes(dives);
        return (dives, [.. diveIds.Except(dives.Select(DiveLogSerialNumberUtil.GetDiveID))]);
    }

    /// <summary>Answers the dives that have changed in this, beyond what the load has worked out. A damaged file stays as it is.</summary>
    private async Task<IReadOnlyList<string>> StoreWorkedOut(LoadDivesReport load, CancellationToken cancellation)
    {
        if (_checked is not { Report.IsSound: true } file || file.File != store.Connection || load.OutdatedIds.Count == 0) return [];
        try
        {
            return await store.BringDivesUpToDateAsync(load.OutdatedIds, cancellation);
        }
        catch (Exception ex) when (ex is SqliteException or InvalidOperationException)
        {
            // The disk is full, for example.
            LogManager.Trace($"What a load has brought up to date could not be written: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return [];
        }
    }

    /// <summary>What is written over rubbish would win over what a repair brings back.</summary>
    private void LockDamagedNotes(IReadOnlyList<DiveLog> dives)
    {
        if (_checked is not { Report.DamagedNotes: { Count: > 0 } damaged } file || file.File != store.Connection) return;
        foreach (var dive in dives.Where(dive => damaged.Contains(dive.DiveID))) dive.AreNotesLocked = true;
    }

    private async Task<DataServicePatcher.PatchReport> BringInOrder(IReadOnlyList<string> brokenLogs, CancellationToken cancellation)
    {
        var file = store.Connection;
        var report = await care.LookAfterAsync(store, brokenLogs, cancellation);
        if (report.Exception is null) _checked = new(file, report);
        return report;
    }

    /// <summary>
    /// Not when an update was ended too early, whatever version the file has by then: only a part of the dives could be shown. Nor when
    /// a column can't be found.
    /// </summary>
    private bool IsUpToDate()
    {
        try
        {
            return store.GetDBVersion() >= DataService.CURRENT_DB_VERSION && !OldDives.Wait(store.Connection) && !DataServicePatcher.HasMisspeltColumns(store.Connection);
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    private sealed record CheckedFile(DatabaseConnection File, DataServicePatcher.PatchReport Report);
}
