using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;
using Material.Icons;

namespace Corvane.App.DiveComputers;

/// <summary>One dive computer of a list: its picture, its name, and whether it is connected or how well it is heard.</summary>
public sealed partial class DiscoveredDeviceComponent : Button
{
    public DiscoveredDeviceComponent() => InitializeComponent();

    /// <summary>The dive computer on this line. To bring the line up to date, set it again with its new state.</summary>
    public DiscoveredDeviceModel? Device
    {
        get;
        set
        {
            if (field == value || value is null) return;
            if (field?.ModelName != value.ModelName) Picture.Source = CVDiveComputerImageHelper.GetImageData(value.ModelName);
            field = value;
            Title.Text = value.Name;
            (State.Text, State.IsVisible) = (value.Text, value.Text.Length > 0);
            State.Classes.Set("error", value.HasFailed);
            ShowState(value.SerialNumber == 0 ? DiveComputerState.NotDetected : value.State);
            Signal.IsVisible = value.State == DiveComputerState.Detected;
            Signal.SetSignalIconStrength(value.SignalStrength);
            AutomationProperties.SetName(this, $"{value.Name} {State.Text}");
        }
    }

    protected override Type StyleKeyOverride => typeof(Button);

    private void ShowState(DiveComputerState state)
    {
        BluetoothSymbol.IsVisible = state != DiveComputerState.NotDetected;
        BluetoothSymbol.Kind = state == DiveComputerState.Connected ? MaterialIconKind.BluetoothConnect : MaterialIconKind.Bluetooth;
        BluetoothSymbol[!ForegroundProperty] = this.GetResourceObservable(state == DiveComputerState.Connected ? "AccentBrush" : "QuietTextBrush").ToBinding();
    }
}
