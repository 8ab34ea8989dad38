/*
 * Sends dives to the partner's service once the diver has agreed. Both sends that a diver starts
 * go through WithPermission, which takes the session, asks for agreement if it is missing, and
 * then calls the export. New downloads take another path: the cache's Invalidated event reaches
 * FollowDives, which sends only under an agreement that already stands. The export gets
 * RequestToken as a callback, the same method that ConnectToAvelo runs.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Partner;

/// <summary>What the screens offer for the partner's service. Nothing goes there before the diver has agreed.</summary>
public sealed class AveloController
{
    private readonly ProfileController _profileController;
    private readonly SelectionState _selectionState;
    private readonly DeepLinkService _deepLinks;
    private readonly AveloDiveLogExport _export;

    private AveloController(ProfileController profileController, ILocalCache localCache, SelectionState selectionState, CloudDeployment deployment, DeepLinkService deepLinks)
    {
        (_profileController, _selectionState, _deepLinks) = (profileController, selectionState, deepLinks);
        DISPLAYABLE_AVELO_URL = deployment.PartnerName;
        // PartnerDiveLogs is not null here, because Init checks it before it calls this private
        // constructor.
        _export = new(localCache, deployment.PartnerDiveLogs!, RequestToken);
        localCache.Invalidated += FollowDives;
    }

    /// <summary>The service's address as the diver reads it.</summary>
    public string DISPLAYABLE_AVELO_URL { get; }

    /// <summary>
    /// Worked out anew at each use, so a change of account counts at once. It is also null when the
    /// open account may not export.
    /// </summary>
    private AccountSession? Session => _profileController.Session is { } session && AveloPermissions.CanShowAveloExportUI(session.Account) ? session : null;

    /// <summary>None where the deployment names no partner.</summary>
    public static AveloController? Init(
        ProfileController profileController, ILocalCache localCache, SelectionState selectionState, CloudDeployment deployment, DeepLinkService deepLinks)
        => deployment.PartnerDiveLogs is null ? null : new(profileController, localCache, selectionState, deployment, deepLinks);

    /// <summary>The account that is open may send dives, and the diver has agreed.</summary>
    public bool CanShowExportOptions() => Session is { } session && AveloPermissions.UserHasGivenExportPermission(session.Account);

    public Task SendSelectedDivesToAvelo() => WithPermission(session => _export.SendSelectedDivesToAvelo(session, _selectionState.SelectedDives));

    public Task SendAllDivesToAvelo() => WithPermission(_export.SendAllDivesToAvelo);

    public Task ConnectToAvelo() => ApplicationDialogues.Guard(RequestToken);

    /// <summary>
    /// Goes by the open session alone, without the export check in Session; with no session it does
    /// nothing.
    /// </summary>
    private Task RequestToken() => _profileController.Session is { } session ? _deepLinks.RequestAveloToken(session.Account, forceReplaceToken: true) : Task.CompletedTask;

    private Task WithPermission(Func<AccountSession, Task> send) => ApplicationDialogues.Guard(async () =>
    {
        // The question appears only when agreement is missing, since || stops at the first true.
        // Question and send use the same session, so a yes for one account does not send under
        // another that was opened meanwhile.
        if (Session is { } session && (AveloPermissions.UserHasGivenExportPermission(session.Account) || await ShowPermissionsPopup(session.Account))) await send(session);
    });

    private async Task<bool> ShowPermissionsPopup(UserAccount account)
    {
        var title = LocalizeHelper.Format("profile/f_allow_sharing_with_0", DisplayText.Escape(DISPLAYABLE_AVELO_URL));
        var question = new Alert("profile/avelo_permissions_agreement", title, AlertIcon.Info, "common/yes", "common/no") { Modal = true };
        switch (await MachinePorts.Dialogs.Show(question))
        {
            case AlertAnswer.Affirmed:
                AveloPermissions.UserGaveExportPermissions(account);
                return true;
            case AlertAnswer.Dismissed:
                AveloPermissions.UserDeclinedExportPermissions(account);
                return false;
            default:
                // Any other answer ends this send too, but is not recorded as a refusal.
                return false;
        }
    }

    /// <summary>Whoever downloads a dive once more sends it once more.</summary>
    private void FollowDives(object? sender, InvalidateEvent change)
    {
        // Nothing is asked here: without an agreement the change is passed over.
        if (change.Origin != DiveOrigin.DiveComputer || Session is not { } session || !CanShowExportOptions()) return;
        // Not awaited, so the cache's event does not wait for the sends to finish; three ids can
        // mean three sends side by side.
        foreach (var diveId in change.Ids) _ = SendNewlyDownloaded(session, diveId);
    }

    private async Task SendNewlyDownloaded(AccountSession session, string diveId)
    {
        try
        {
            await _export.SendNewlyDownloadedDiveToAvelo(session, diveId);
        }
        catch (OperationCanceledException)
        {
            // The log book was closed. The next "send all" takes the dive.
        }
    }
}
