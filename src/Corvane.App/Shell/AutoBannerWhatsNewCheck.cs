namespace Corvane.App.Shell;

/// <summary>
/// Shortly after the start, shows a banner about what is new in this version, or else any message about the sync service.
/// </summary>
public sealed class AutoBannerWhatsNewCheck(BannerService bannerService)
{
    private const float TimeShown = 30;

    public async Task Run(CancellationToken ended)
    {
        await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(5), ended);
        if (!CVCVersion.HasUserLookedAtWhatsNew)
            Show($"{LocalizeHelper.Get("updates/b_cvc_has_updated")} {LocalizeHelper.Get("updates/view_release_notes")}");
        else if (NewAppSupport.SyncServiceStatus != 0)
            Show(NewAppSupport.SyncServiceStatusMessage);
    }

    private void Show(string title) => bannerService.Show(title, () => _ = WhatsNewLink.OpenLinkCurrentVersion(), TimeShown);
}
