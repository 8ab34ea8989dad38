using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Corvane.LogBook.Graph;

namespace Corvane.App.DiverSettings;

/// <summary>The page with the diver's settings. A change takes effect at once, and one made elsewhere is shown here.</summary>
public sealed partial class SettingsUI : UserControl
{
    public SettingsUI()
    {
        InitializeComponent();
        Language.IsVisible = LocalizeHelper.GetAllLanguages.Count > 1;
    }

    /// <summary>
    /// Whether the log book has dives with the partner's system. Some of the units are used only for these, and hidden otherwise.
    /// </summary>
    public Func<bool> HasPartnerDives
    {
        get;
        set
        {
            field = value;
            Show();
        }
    } = () => false;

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
