using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>
/// Lists the dive computers in reach that the log book doesn't know yet. The list follows what is found, and a click connects one.
/// </summary>
public sealed partial class DiveComputerAddWizard : UserControl
{
    private DiveComputerSearch? _search;

    public DiveComputerAddWizard() => InitializeComponent();

    /// <param name="search">Finds the dive computers in the list.</param>
    /// <param name="choose">Gets the dive computer that the diver clicks.</param>
    /// <param name="import">Lets the diver import dives from files, which is what remains where there is no Bluetooth.</param>
    public void Init(DiveComputerSearch search, Action<DiscoveredDeviceModel> choose, Action import)
    {
        _search = search;
        OtherDevices.IsChecked = search.ShowsOtherDevices;
        OtherDevices.OnValueChanged += isOn => search.ShowsOtherDevices = isOn;
        Rows.Picked += choose;
        Help.Click += (_, _) => _ = DiveComputerDialogues.ShowConnectTroubleShooting();
        Import.Click += (_, _) => import();
        TryAgain.Click += (_, _) => _ = search.Start();
        search.Changed += Reload;
        Reload();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_search is not null) _search.Changed -= Reload;
    }

    private void Reload()
    {
        var refusal = _search!.Refusal;
        (Searching.IsVisible, Refused.IsVisible) = (refusal is null, refusal is not null);
        if (refusal is not null)
        {
            Reason.Text = ResponseHandler.GetShortMessage(refusal);
            var isHopeless = refusal.ErrorCode == LinkStatusCode.NO_BLUETOOTH_RADIO;
            (Import.IsVisible, OtherDevices.IsVisible) = (isHopeless, !isHopeless);
        }

        Tip.IsVisible = _search.FindsNothing;
        if (Tip.IsVisible) Tip.Text = DiveComputerDialogues.NoBluetoothDevicesDetected;
        Rows.Show(_search.Rows);
    }
}
