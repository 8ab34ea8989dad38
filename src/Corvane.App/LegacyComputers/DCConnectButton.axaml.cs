using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;

namespace Corvane.App.LegacyComputers;

/// <summary>A known older dive computer: its picture over its name. It is on while the diver looks at it.</summary>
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
            // Some divers have two of a model.
            var fullName = $"{Caption.Text} ({value?.SerialNumber})";
            AutomationProperties.SetName(this, fullName);
            ToolTip.SetTip(this, fullName);
        }
    }

    protected override Type StyleKeyOverride => typeof(ToggleButton);

    /// <summary>The window knows which one is on.</summary>
    protected override void Toggle()
    {
    }
}
