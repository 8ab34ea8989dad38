using Avalonia.Controls;
using Corvane.App.Support;
using Corvane.App.Widgets;
using Corvane.LogBook.Cloud;

namespace Corvane.App.Shell;

/// <summary>The entries of the About menu: the application's version, what is new in it, and how to reach its makers.</summary>
public sealed partial class AboutMenu : MenuCard
{
    public AboutMenu() => InitializeComponent();

    /// <param name="close">Closes the menu, before the chosen entry does its work.</param>
    public void Initialize(CloudUpdateManager updates, Action close)
    {
        AddHandler(Button.ClickEvent, (_, _) => close());
        Version[!ContentControl.ContentProperty] = Term.Binding(() => $"{LocalizeHelper.Get("common/version")} {CVCVersion.Version}");
        Version.Click += (_, _) => MachinePorts.Dialogs.Show(new Alert(BuildSettingsSO.Current.FormatBuildVersion(), "common/version"));
        WhatsNew.Click += (_, _) => WhatsNewLink.OpenLinkCurrentVersion();
        CheckForUpdate.Click += (_, _) => _ = ApplicationDialogues.Guard(updates.CheckForUpdate);
        ContactUs.Click += (_, _) => Foundation.ContactUs.OpenContactUS();
    }

    /// <summary>Shows the entry for the support tools, which not everybody may use.</summary>
    public void Offer(ConsoleCommandViewOpener supportTools)
    {
        SupportTools.IsVisible = true;
        SupportTools.Click += (_, _) => supportTools.Open();
    }
}
