using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Corvane.App.DiveDetails;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Graph;
using Corvane.LogBook.Partner;
using Corvane.LogBook.Usage;

namespace Corvane.App.Phone;

/// <summary>The dive that is open on the phone: a small profile, the details below it, and buttons to export or delete it.</summary>
public sealed partial class MobileDiveDetailsWindow : UserControl, IWannaDisplayTheseDives
{
    private readonly MobileDiveDetailsAnalytics _analytics = new(part => MachinePorts.Usage.TrackActiveWindow(part));
    private DesktopFileMenuController? _files;
    private AveloController? _partner;
    private string _shown = "";

    public MobileDiveDetailsWindow()
    {
        InitializeComponent();
        Scroll.ScrollChanged += (_, _) => FollowScroll();
    }

    /// <summary>None while the desktop's layout has the details.</summary>
    public DiveDetailsView? Details
    {
        get => PlaceOfDetails.Child as DiveDetailsView;
        set => PlaceOfDetails.Child = value;
    }

    /// <param name="partner">None where there is no partner to send dives to.</param>
    public void Initialize(DesktopFileMenuController files, AveloController? partner)
    {
        (_files, _partner) = (files, partner);
        ExportToAvelo[!AutomationProperties.NameProperty] = ExportToAvelo[!ToolTip.TipProperty] = Term.Binding("file/f_export_to_0", partner?.DISPLAYABLE_AVELO_URL);
        ExportToAvelo.Click += (_, _) => _ = AskToSend(LocalizeHelper.Format("file/f_send_to_0", partner!.DISPLAYABLE_AVELO_URL), partner.SendSelectedDivesToAvelo);
        ExportToDiverService.Click += (_, _) => _ = AskToSend("file/send_to_successor", () => files.ExportAs(ExportFormat.DiveCorvane));
        Delete.Click += (_, _) => _ = files.DeleteDives();
    }

    public void DisplayDives(IReadOnlyList<DiveLog> dives)
    {
        (DiveInfoTitleHeader.Text, PlaceAndStart.Text) = dives is [var dive]
            ? (DiveLogMetaDataResolver.GetDiveName(dive), DiveGraphTitle.Of(dives, dives.Count).Subtitle)
            : DiveGraphTitle.Of(dives, dives.Count);
        // Another dive is shown from the top, where its profile is.
        var first = DiveLogSerialNumberUtil.GetDiveID(dives[0]);
        if (first != _shown) Scroll.ScrollToHome();
        _shown = first;
        ExportToAvelo.IsVisible = _partner?.CanShowExportOptions() == true && _files!.HasSelectedAveloDive;
        ExportToDiverService.IsVisible = _files!.CanHandOverDives;
        ShowDive(true);
    }

    public void HideDisplay()
    {
        (DiveInfoTitleHeader.Text, PlaceAndStart.Text) = ("", "");
        ShowDive(false);
    }

    private void ShowDive(bool isThere) => (Scroll.IsVisible, Commands.IsVisible, NoDiveSelectedFrame.IsVisible) = (isThere, isThere, !isThere);

    /// <summary>The buttons are mere signs, and a finger soon hits one. Nothing leaves the device by that alone.</summary>
    private static async Task AskToSend(string question, Func<Task> send)
    {
        if (await MachinePorts.Dialogs.Show(new Alert("file/copy_is_sent", question, AlertIcon.Info, "common/yes", "common/cancel")) == AlertAnswer.Affirmed) await send();
    }

    private void FollowScroll()
    {
        var room = Scroll.Extent.Height - Scroll.Viewport.Height;
        if (Details is not { } details || room <= 0) return;
        _analytics.Follow(1 - (Scroll.Offset.Y / room), Scroll.Viewport.Height, Scroll.Offset.Y, [.. details.Sections.Select(Describe)]);
    }

    private MobileDiveDetailsPanel Describe(Expander section) => new(
        AnalyticsWindowTracker.GetWindow((Control)section.Content!),
        section.TranslatePoint(default, (Control)Scroll.Content!)?.Y ?? 0,
        section.Bounds.Height,
        section.IsVisible,
        section.IsExpanded);
}
