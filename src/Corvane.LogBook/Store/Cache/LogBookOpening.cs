using System.Runtime.ExceptionServices;
using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>All dives of a log book, or why there are none.</summary>
internal sealed record LogBookContents(IReadOnlyList<DiveLog> Dives, LoadDivesReport Report);

/// <summary>Opens the file of a log book: has it looked after, once, and reads its dives.</summary>
internal sealed class LogBookOpening(DataService store, ILogBookCare care)
{
    /// <summary>The file that has been looked after.</summary>
    private volatile DatabaseConnection? _fileInOrder;

    /// <summary>What is being read before anybody has asked for it, and from which file.</summary>
    private (DatabaseConnection File, Task<LogBookContents> Contents)? _ahead;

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
            if (_fileInOrder != store.Connection && !IsUpToDate())
            {
                var care = await BringInOrder(cancellation);
                report.Code = care.Code;
                if (care.Exception is not null) throw new DamagedLogBookException(care.Exception);
            }

            var (dives, result) = await store.GetDiveLogsAsync(await store.GetAllIdsAsync(), progress, cancellation);
            return new(dives, result);
        }
        catch (Exception ex) when (!cancellation.IsCancellationRequested)
        {
            report.Exception = ex;
            return new([], report);
        }
    }

    /// <summary>Checks the whole file. That takes as long as reading the dives, so the diver sees these first.</summary>
    /// <returns>The dives that were changed in this.</returns>
    public async Task<IReadOnlyList<string>> LookAfterFile(CancellationToken cancellation)
    {
        if (_fileInOrder == store.Connection) return [];
        try
        {
            var report = await BringInOrder(cancellation);
            if (report.Exception is not null) ExceptionDispatchInfo.Throw(report.Exception);
            return report.ChangedDives;
        }
        catch (Exception ex) when (!cancellation.IsCancellationRequested)
        {
            LogManager.Trace($"The dives could be read, but the file is not in order: {ex}", LogManager.LOGLEVEL.ERROR);
            return [];
        }
    }

    private async Task<DataServicePatcher.PatchReport> BringInOrder(CancellationToken cancellation)
    {
        var file = store.Connection;
        var report = await care.LookAfterAsync(store, cancellation);
        if (report.Exception is null) _fileInOrder = file;
        return report;
    }

    /// <summary>Not when an update was ended too early, whatever version the file has by then: only a part of the dives could be shown.</summary>
    private bool IsUpToDate()
    {
        try
        {
            return store.GetDBVersion() >= DataService.CURRENT_DB_VERSION && !OldDives.Wait(store.Connection);
        }
        catch (SqliteException)
        {
            return false;
        }
    }
}
