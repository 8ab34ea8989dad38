using Avalonia.Controls;
using Material.Icons;
using Material.Icons.Avalonia;

namespace Corvane.App.DiveComputers;

/// <summary>The strength of a Bluetooth signal as up to four bars.</summary>
public sealed class ImageIconBarSignalStrengthWidget : MaterialIcon
{
    private static readonly MaterialIconKind[] Bars =
    [
        MaterialIconKind.NetworkStrengthOutline,
        MaterialIconKind.NetworkStrength1,
        MaterialIconKind.NetworkStrength2,
        MaterialIconKind.NetworkStrength3,
        MaterialIconKind.NetworkStrength4,
    ];

    protected override Type StyleKeyOverride => typeof(MaterialIcon);

    /// <param name="signalStrength">In dBm.</param>
    /// <returns>0 to 4; 0 also when the strength isn't known.</returns>
    public static int StrengthConvert(int signalStrength) => signalStrength switch
    {
        0 => 0,
        > -50 => 4,
        > -70 => 3,
        > -90 => 2,
        > -100 => 1,
        >= -999 => 0,
        _ => 1,
    };

    public void SetSignalIconStrength(int signalStrength)
    {
        Kind = Bars[StrengthConvert(signalStrength)];
        ToolTip.SetTip(this, signalStrength == 0 ? null : $"{signalStrength} dBm");
    }
}
