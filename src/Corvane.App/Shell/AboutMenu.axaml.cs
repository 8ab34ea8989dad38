using Avalonia.Controls;
using Corvane.App.Support;
using Corvane.App.Widgets;
using Corvane.LogBook.Cloud;

namespace Corvane.App.Shell;

/// <summary>Which version of the application this is, what is new in it, and the way to the people who make it.</summary>
public sealed partial class AboutMenu : MenuCard
{
    public AboutMenu() => InitializeComponent();

    /// <param name="close">Runs before what the diver chose.</param>
    public void Initialize(CloudUpdateManager updates, Action close)
    {
        AddHandler(Button.ClickEvent, (_, _) => close());
        Version[!ContentControl.ContentProperty] = Term.Binding(() => $"{LocalizeHelper.Get("common/version")} {CVCVersion.Version}");
        Version.Click += (_, _) => MachinePorts.Dialogs.Show(new Alert(BuildSettingsSO.Current.FormatBuildVersion(), "common/version"));
        WhatsNew.Click += (_, _) => WhatsNewLink.OpenLinkCurrentVersion();
        CheckForUpdate.Click += (_, _) => _ = ApplicationDialogues.Guard(updates.CheckForUpdate);
        ContactUs.Click += (_, _) => Foundation.ContactUs.OpenContactUS();
    }

    /// <summary>Only some may use them.</summary>
    public void Offer(ConsoleCommandViewOpener supportTools)
    {
        SupportTools.IsVisible = true;
        SupportTools.Click += (_, _) => supportTools.Open();
    }
}
