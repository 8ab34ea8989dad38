using Avalonia.Automation;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>One dive computer of the list: its picture, its name, and its signal or that it is connected.</summary>
public sealed partial class DiscoveredDeviceComponent : Button
{
    public DiscoveredDeviceComponent() => InitializeComponent();

    protected override Type StyleKeyOverride => typeof(Button);

    /// <summary>What the line shows; another one of the same device brings it up to date.</summary>
    public DiscoveredDeviceModel? Device
    {
        get;
        set
        {
            if (field == value || value is null) return;
            if (field?.Name != value.Name) Picture.Source = CVDiveComputerImageHelper.GetImageData(value.Name);
            field = value;
            Title.Text = value.Name;
            State.Text = value.IsConnected ? LocalizeHelper.Get("dc_bt/connected") : value.DeviceId;
            Signal.IsVisible = !value.IsConnected;
            Signal.SetSignalIconStrength(value.SignalStrength);
            AutomationProperties.SetName(this, $"{value.Name} {State.Text}");
        }
    }
}
