using System.Globalization;

namespace Corvane.Dives;

/// <summary>
/// A sample's tank pressures, gas time and consumption as text. A recorded code becomes its meaning, and a reading a
/// number: in psi for files, or in the unit that the diver has chosen.
/// </summary>
public static class DiveLogGasMessageRetriever
{
    public static string Get_Tank0_Message(DiveLogSample sample, bool applyUnitPref) => TankMessage(sample.Transmitter(0), applyUnitPref);

    public static string Get_Tank1_Message(DiveLogSample sample, bool applyUnitPref) => TankMessage(sample.Transmitter(1), applyUnitPref);

    public static string Get_Tank2_Message(DiveLogSample sample, bool applyUnitPref) => TankMessage(sample.Transmitter(2), applyUnitPref);

    public static string Get_Tank3_Message(DiveLogSample sample, bool applyUnitPref) => TankMessage(sample.Transmitter(3), applyUnitPref);

    public static string Get_GasTime_Message(DiveLogSample sample) => FirstText(
        DiveLogParserLocalizedUtil.ParseGasTimeMessage(sample.WAISensorGasTimeRemaining),
        sample.WAISensorGasTimeRemaining.ToString(CultureInfo.InvariantCulture));

    public static string Get_SAC_Message(DiveLogSample sample, bool applyUnitPref, bool concise = false) => FirstText(
        DiveLogParserLocalizedUtil.ParseSacMessage(sample.sac_data),
        concise ? DiveLogParserLocalizedUtil.ParseSacMessage_concise(sample.SAC) : DiveLogParserLocalizedUtil.ParseSacMessage_verbose(sample.SAC),
        PressureText(sample.SAC, applyUnitPref));

    private static string TankMessage(TransmitterReading reading, bool applyUnitPref) => FirstText(
        DiveLogParserLocalizedUtil.ParseTankMessage(reading.Battery, reading.Pressure),
        PressureText(reading.Pressure, applyUnitPref));

    private static string PressureText(float psi, bool applyUnitPref) => applyUnitPref
        ? UnitConverter.ConvertTankUnits(psi, Settings.TankUnit).ToString(CultureInfo.CurrentCulture)
        : psi.ToString(CultureInfo.InvariantCulture);

    private static string FirstText(params ReadOnlySpan<string> texts)
    {
        foreach (var text in texts)
        {
            if (text.Length > 0) return text;
        }
        return "";
    }
}
