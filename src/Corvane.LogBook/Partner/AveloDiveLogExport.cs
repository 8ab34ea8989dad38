using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Partner;

/// <summary>Sends dives made with the partner's system to the partner's service, and tells the diver how that ended.</summary>
/// <param name="connect">Connects the account that is open with the service.</param>
internal sealed class AveloDiveLogExport(ILocalCache localCache, Uri service, Func<Task> connect)
{
    /// <summary>A dive computer delivers its dives one by one. After this long without another, the diver reads how many failed.</summary>
    private static readonly TimeSpan UntilNoMoreCome = TimeSpan.FromSeconds(10);

    private int _underWay;
    private int _notArrived;

    /// <summary>Sends a dive that has just come from a dive computer. Nobody asked for that, so no dialog opens.</summary>
    public async Task SendNewlyDownloadedDiveToAvelo(AccountSession session, string diveId)
    {
        if (localCache.GetDiveLog(diveId) is not { } dive || !DiveLogModeUtils.IsAveloDive(dive)) return;
        var notArrived = 0;
        _underWay++;
        try
        {
            var upload = new AveloUpload(session, [dive]);
            await session.Run(async cancellation =>
            {
                if (session.Account.Config.AveloToken.Length > 0) await upload.Run(localCache, service, _ => { }, cancellation);
                // Noted as failed, so that the next "send all" takes the dive even if later ones have arrived.
                if (upload.Sent.Count == 0) SentDives.Update(session.Account, PartnerDives(), [], [dive]);
            });
            _notArrived += 1 - upload.Sent.Count;
            await MachinePorts.MainLoop.Delay(UntilNoMoreCome, session.Cancellation);
        }
        finally
        {
            // Only the last dive under way reports the failures, those of all others included.
            if (--_underWay == 0) (notArrived, _notArrived) = (_notArrived, 0);
        }

        if (notArrived > 0) MachinePorts.Toasts.Show(LocalizeHelper.Format("profile/f_avelo_not_arrived_0", notArrived), ToastKind.Error);
    }

    public Task SendSelectedDivesToAvelo(AccountSession session, IReadOnlyList<string> diveIds)
        => SendPayloadToAvelo(session, [.. localCache.GetDiveLogsByIds(diveIds).Where(DiveLogModeUtils.IsAveloDive)]);

    /// <summary>All that have not been sent yet.</summary>
    public Task SendAllDivesToAvelo(AccountSession session)
    {
        DiveLog[] dives = [.. PartnerDives().Where(dive => !SentDives.AveloDiveHasBeenSent(session.Account, dive))];
        if (dives.Length > 0) return SendPayloadToAvelo(session, dives);
        MachinePorts.Toasts.Show(LocalizeHelper.Get("profile/no_avelo_dives"));
        return Task.CompletedTask;
    }

    private IReadOnlyList<DiveLog> PartnerDives() => localCache.GetDiveLogList(DiveLogModeUtils.IsAveloDive);

    private async Task SendPayloadToAvelo(AccountSession session, DiveLog[] dives)
    {
        if (session.Account.Config.AveloToken.Length == 0)
        {
            await ShowNotConnected();
            return;
        }

        if (dives.Length == 0)
        {
            await ShowExportFailed("Dive Log Count Is Zero Or Does Not Match Sample List Count");
            return;
        }

        var upload = new AveloUpload(session, dives);
        await session.Run(async cancellation =>
        {
            using var progress = MachinePorts.Dialogs.ShowProgress("common/please_wait", "", canCancel: true, canHide: true);
            using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation, progress.Cancelled);
            await upload.Run(localCache, service, done => progress.Report("", done), stop.Token);
            SentDives.Update(session.Account, PartnerDives(), upload.Sent, upload.Failed);
            cancellation.ThrowIfCancellationRequested();
        });
        await ShowOutcome(upload);
    }

    private Task ShowOutcome(AveloUpload upload)
    {
        if (upload.Sent.Count == upload.Dives.Count) return MachinePorts.Dialogs.Show(new Alert("", "file/export_complete", AlertIcon.Info, "common/ok"));
        if (upload.IsTokenRefused && upload.Sent.Count == 0) return ShowNotConnected();
        var text = LocalizeHelper.Format("profile/f_avelo_sent_0_1", upload.Sent.Count, upload.Dives.Count);
        if (upload.Failed.Count > 0) text += "\n\n" + LocalizeHelper.Format("profile/f_avelo_failed_0", LocalizeHelper.ListNames([.. upload.Failed.Select(DiveLogFileNameUtils.GetExportName).Select(DisplayText.OneLine)]));
        return upload.IsCancelled
            ? MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(text), "common/stopped", AlertIcon.Info, "common/ok"))
            : ShowExportFailed(text, upload.Sent.Count > 0 ? "file/export_incomplete" : "file/export_unsuccessful");
    }

    private static Task<AlertAnswer> ShowExportFailed(string requestMessage, string title = "file/export_unsuccessful")
        => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(requestMessage), title, AlertIcon.Error, "common/ok"));

    private async Task ShowNotConnected()
    {
        var alert = new Alert("profile/avelo_token_missing", "file/export_unsuccessful", AlertIcon.Error, "profile/connect", "common/ok");
        if (await MachinePorts.Dialogs.Show(alert) == AlertAnswer.Affirmed) await connect();
    }
}
