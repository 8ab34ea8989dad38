using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;

namespace Corvane.App.LegacyComputers;

/// <summary>A button with the picture and the name of a known older dive computer. It is on while the diver looks at that one.</summary>
public sealed partial class DCConnectButton : ToggleButton
{
    public DCConnectButton() => InitializeComponent();

    public DiveComputer? DiveComputer
    {
        get;
        set
        {
            field = value;
            Picture.Source = CVDiveComputerImageHelper.GetImageData(value.GetModelNameFromLoopbusDeviceVO());
            Caption.Text = value?.FriendlyNameOrModelName();
            // The serial number is for divers who have two of a model.
            var fullName = $"{Caption.Text} ({value?.SerialNumber})";
            AutomationProperties.SetName(this, fullName);
            ToolTip.SetTip(this, fullName);
        }
    }

    protected override Type StyleKeyOverride => typeof(ToggleButton);

    /// <summary>A click doesn't turn the button on, since the window decides which one is.</summary>
    protected override void Toggle()
    {
    }
}
