using System.Runtime.ExceptionServices;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveSync;

/// <summary>Leads each run from its start to its one end, whatever happens. Lives on the main thread, and so do its events.</summary>
internal sealed class SyncThreadController
{
    public const string SYNC_COMPLETE_SUCCESS = "SYNC_COMPLETE_SUCCESS";
    public const string SYNC_MESSAGE_FAIL = "FAILED";

    private readonly SelectionState _selection;
    private readonly V4Sync _work = new();

    /// <summary>The runs that have not ended, with what cancels them.</summary>
    private readonly Dictionary<SyncProcessContext, CancellationTokenSource> _stops = [];

    public SyncThreadController(SelectionState selection)
    {
        _selection = selection;
        _work.Progress += (_, progress) => OnCloudAndDataServiceProgress.Raise(progress);
    }

    public event Action<SyncProcessContext>? OnSyncFlowStart;

    /// <summary>Every run ends with either this or <see cref="OnSyncFlowError"/>, and only once.</summary>
    public event Action<SyncProcessContext>? OnSyncFlowSuccess;

    /// <summary>
    /// The run has failed, perhaps before it could start. A cancelled one ends here too, and then there is nothing to tell the
    /// diver: see <see cref="SyncProcessContext.IsCancelled"/>.
    /// </summary>
    public event Action<SyncProcessContext>? OnSyncFlowError;

    public event Action<SyncProcessContext>? OnSyncFlowStateChange;

    public event Action<ProgressEvent>? OnCloudAndDataServiceProgress;

    private static DateTime Now => MachinePorts.Clock.GetUtcNow().UtcDateTime;

    /// <param name="logBookIsReady">The run waits for it.</param>
    /// <param name="leave">Called before the last event, whose listeners may want to start the next run.</param>
    public async Task Start(SyncProcessContext context, Task logBookIsReady, Action leave)
    {
        context.EntireProcessTimeLog.Start = Now;
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(context.Session.Cancellation);
        _stops.Add(context, stop);
        try
        {
            // The end belongs to the session's work: another account is opened when this one's file has it.
            await context.Session.Run(async _ =>
            {
                await Sync(context, logBookIsReady, stop.Token);
                // Nobody waits for the report but who closes the account.
                var report = SyncDiagnosticUtil.WriteReportLogs(context);
                await End(context, leave);
                await report;
            });
        }
        catch (OperationCanceledException ex)
        {
            // The session had ended already.
            Fail(context, ex, isCancelled: true);
            await End(context, leave);
        }
    }

    public void Stop(SyncProcessContext context)
    {
        if (_stops.TryGetValue(context, out var stop)) _ = stop.CancelAsync();
    }

    public void TellOfError(SyncProcessContext context) => OnSyncFlowError.Raise(context);

    private static void Fail(SyncProcessContext context, Exception ex, bool isCancelled)
    {
        LogManager.Trace($"The sync of {context.UserName} breaks off: {ex}", isCancelled ? LogManager.LOGLEVEL.DEBUG : LogManager.LOGLEVEL.ERROR);
        context.IsCancelled = isCancelled;
        context.SyncV3Result.StatusCode = SyncV3Result.STATUS_ERROR_UNIDENTIFIED_NO_REPORTED_ERROR;
        context.SyncV3Result.SyncFailReason = ex switch
        {
            DamagedLogBookException => CloudSyncFailureReasons.LogBookDamaged(ex),
            SqliteException sql => CloudSyncFailureReasons.SQLError(sql),
            _ => CloudSyncFailureReasons.ExceptionError(ex),
        };
    }

    /// <summary>Throws nothing: what goes wrong is in the run's result.</summary>
    private async Task Sync(SyncProcessContext context, Task logBookIsReady, CancellationToken cancellation)
    {
        try
        {
            await logBookIsReady.WaitAsync(cancellation);
            await context.LocalCache.FlushAsync().WaitAsync(cancellation);
            if (await context.LocalCache.FindDamageAsync().WaitAsync(cancellation) is { } damage) ExceptionDispatchInfo.Throw(damage);
            using var firstDives = context.LocalCache.GetDiveLogList().Count == 0 ? new AwaitedDives(_selection, context.LocalCache) : null;
            await UserSyncPersistentState.Begin(context);
            OnSyncFlowStart.Raise(context);
            SetSyncState(context, SyncThreadState.Syncing);
            context.SyncProcessTimeLog.Start = Now;
            await Task.Run(() => _work.RunSyncProcess(context, cancellation), cancellation);
            // A step may have taken the cancellation for a failure.
            context.IsCancelled = cancellation.IsCancellationRequested && context.SyncV3Result.StatusCode != SyncV3Result.STATUS_SUCCESS;
        }
        catch (Exception ex)
        {
            Fail(context, ex, cancellation.IsCancellationRequested);
        }

        context.SyncProcessTimeLog.End = Now;
    }

    private async Task End(SyncProcessContext context, Action leave)
    {
        _stops.Remove(context);
        var isSuccess = context.SyncV3Result.StatusCode == SyncV3Result.STATUS_SUCCESS;
        context.ProcessMessageStatus = isSuccess ? SYNC_COMPLETE_SUCCESS : SYNC_MESSAGE_FAIL;
        if (isSuccess) await LetScreensDraw(context);
        try
        {
            await UserSyncPersistentState.End(context);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The account's file does not learn that its sync has ended: {ex}", LogManager.LOGLEVEL.ERROR);
        }

        context.EntireProcessTimeLog.End = Now;
        SetSyncState(context, SyncThreadState.Idle);
        leave();
        (isSuccess ? OnSyncFlowSuccess : OnSyncFlowError).Raise(context);
        context.End.TrySetResult(isSuccess);
    }

    /// <summary>What the run has brought is announced already. Who hears of its success has it on screen.</summary>
    private async Task LetScreensDraw(SyncProcessContext context)
    {
        context.UIProcessTimeLog.Start = Now;
        SetSyncState(context, SyncThreadState.Ui);
        await MachinePorts.MainLoop.EndOfFrame();
        context.UIProcessTimeLog.End = Now;
    }

    private void SetSyncState(SyncProcessContext context, SyncThreadState state)
    {
        context.SyncState = state;
        OnSyncFlowStateChange.Raise(context);
    }
}
