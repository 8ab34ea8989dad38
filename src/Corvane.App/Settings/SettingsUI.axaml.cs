using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Corvane.LogBook.Graph;

namespace Corvane.App.DiverSettings;

/// <summary>The page of the diver's settings. Whatever is chosen holds at once, and is shown when it changes elsewhere.</summary>
public sealed partial class SettingsUI : UserControl
{
    public SettingsUI()
    {
        InitializeComponent();
        Language.IsVisible = LocalizeHelper.GetAllLanguages.Count > 1;
    }

    /// <summary>Only dives of the partner's system are shown in some of the units.</summary>
    public Func<bool> HasPartnerDives { get; set; } = () => false;

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Settings.SettingsChanged += Show;
        GraphPreferences.GraphPreferencesChanged += Show;
        DPISettings.DpiChanged += Show;
        Show();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Settings.SettingsChanged -= Show;
        GraphPreferences.GraphPreferencesChanged -= Show;
        DPISettings.DpiChanged -= Show;
    }

    private void Show()
    {
        // Only the windows for older dive computers look for one kind of Bluetooth after the other.
        SearchOrder.IsVisible = Settings.UsesOlderBluetoothWindows;
        PartnerUnits.IsVisible = HasPartnerDives();
        foreach (var row in this.GetLogicalDescendants().OfType<ISettingRow>()) row.Show();
    }
}
