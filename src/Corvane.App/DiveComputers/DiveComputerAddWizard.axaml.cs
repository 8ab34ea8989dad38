using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>The dive computers in reach, live, and those that are connected. A click connects one.</summary>
public sealed partial class DiveComputerAddWizard : UserControl
{
    private DiveComputerSearch? _search;

    public DiveComputerAddWizard() => InitializeComponent();

    /// <param name="search">What the list shows.</param>
    /// <param name="choose">Gets the dive computer that the diver clicks.</param>
    /// <param name="import">The other way to dives, where there is no Bluetooth.</param>
    public void Init(DiveComputerSearch search, Action<DiscoveredDeviceModel> choose, Action import)
    {
        _search = search;
        OtherDevices.IsChecked = search.ShowsOtherDevices;
        OtherDevices.OnValueChanged += isOn => search.ShowsOtherDevices = isOn;
        Rows.AddHandler(Button.ClickEvent, (_, e) => choose(((DiscoveredDeviceComponent)e.Source!).Device!));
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
            Reason.Text = LanguageBTErrorMessageFriendly.GetErrorMessage(refusal.ErrorCode, refusal.ErrorMessage);
            var isHopeless = refusal.ErrorCode == LinkStatusCode.NO_BLUETOOTH_RADIO;
            (Import.IsVisible, ImportHint.IsVisible, OtherDevices.IsVisible) = (isHopeless, isHopeless, !isHopeless);
        }

        ShowRows(_search.Rows);
    }

    /// <summary>A device keeps its line, and with it the keyboard and the pointer.</summary>
    private void ShowRows(IReadOnlyList<DiscoveredDeviceModel> devices)
    {
        for (var i = 0; i < devices.Count; i++)
        {
            var place = i;
            while (place < Rows.Children.Count && ((DiscoveredDeviceComponent)Rows.Children[place]).Device!.DeviceId != devices[i].DeviceId) place++;
            if (place == Rows.Children.Count) Rows.Children.Insert(i, new DiscoveredDeviceComponent());
            else if (place > i) Rows.Children.Move(place, i);
            ((DiscoveredDeviceComponent)Rows.Children[i]).Device = devices[i];
        }

        Rows.Children.RemoveRange(devices.Count, Rows.Children.Count - devices.Count);
    }
}
