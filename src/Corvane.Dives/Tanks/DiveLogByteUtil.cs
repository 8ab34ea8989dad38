using System.Globalization;

namespace Corvane.Dives;

/// <summary>Texts for tanks and for values that can be codes.</summary>
public static class DiveLogByteUtil
{
    /// <summary>The diver's own name for the tank where the dive computer knows one, else the default title.</summary>
    public static string GetTankTitleText(string? defaultTitle, string? userTankName, bool tankIsDcSupplied)
        => tankIsDcSupplied && userTankName?.Trim('\0') is { Length: > 0 } name ? name : defaultTitle ?? "";

    public static string GetDisplayableTankTitle(DiveTransmitterModel? transmitter)
        => transmitter is null ? "" : GetTankTitleText(LocalizeHelper.Format("dive_details/f_tank_0", transmitter.TankIndex + 1), transmitter.Name, transmitter.IsOn);

    /// <summary>A pressure in the diver's unit, or "N/A" for −1, which stands for none.</summary>
    public static string PressureText(float psiPressure) => psiPressure > -1
        ? UnitConverter.ConvertTankUnits(psiPressure, Settings.TankUnit).ToString(CultureInfo.InvariantCulture)
        : LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");

    public static string ParseGf99Message(int gf99) => gf99 == 255 ? LocalizeHelper.Get("dive_computer/on_gassing") : "";
}
