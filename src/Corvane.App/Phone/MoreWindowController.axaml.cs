using Avalonia.Controls;

namespace Corvane.App.Phone;

/// <summary>The phone's page of whatever has no tab of its own. Each entry opens a page over this one.</summary>
public sealed partial class MoreWindowController : UserControl
{
    public MoreWindowController() => InitializeComponent();

    public void Initialize(IMenuView settings, IMenuView accounts, IMenuView about)
    {
        SettingsButton.Click += (_, _) =>
        {
            settings.Open();
            MachinePorts.Usage.TrackActiveWindow(TrackableWindows.More);
        };
        AccountsButton.Click += (_, _) => accounts.Open();
        AboutButton.Click += (_, _) => about.Open();
    }
}
