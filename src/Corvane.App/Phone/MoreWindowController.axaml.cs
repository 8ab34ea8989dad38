using Avalonia.Controls;
using Corvane.App.Shell;
using Corvane.LogBook.Exchange;

namespace Corvane.App.Phone;

/// <summary>The phone's page of whatever has no tab of its own. Each entry opens a page over this one.</summary>
public sealed partial class MoreWindowController : UserControl
{
    public MoreWindowController() => InitializeComponent();

    public void Initialize(Pages pages, DesktopFileMenuController files)
    {
        SettingsButton.Click += (_, _) =>
        {
            pages.Settings.Open();
            MachinePorts.Usage.TrackActiveWindow(TrackableWindows.More);
        };
        ImportButton.Click += (_, _) => _ = files.BrowseForFiles();
        AccountsButton.Click += (_, _) => pages.Accounts.AccountManager.Open();
        ShareLog.IsVisible = SimpleEncryption.IsForSupport;
        ShareLog.Click += (_, _) => _ = ApplicationDialogues.Guard(ExportLogs);
        AboutButton.Click += (_, _) => pages.AboutOnPhone.Open();
        SupportTools.IsVisible = pages.SupportTools.IsVisible;
        SupportTools.Click += (_, _) => pages.SupportTools.Open();
    }

    /// <summary>Writes the application's log to a file that only the support team can read, and shows the diver where it is.</summary>
    public static Task ExportLogs()
    {
        var path = Path.Combine(PersistentData.Folder, "DebugLog.txt");
        WholeFile.WriteText(path, SimpleEncryption.ForSupport.Encrypt(ConsoleHost.GetText()));
        MachinePorts.FileChoosers.Reveal(path);
        return Task.CompletedTask;
    }
}
