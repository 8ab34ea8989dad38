using System.Globalization;

namespace Corvane.Dives;

/// <summary>
/// A sample's tank pressures, gas time and consumption as text: what the recorded code means, where it is one, and
/// else the number, in the diver's pressure unit if that is asked for.
/// </summary>
public static class DiveLogGasMessageRetriever
{
    public static string Get_Tank0_Message(DiveLogSample sample, bool applyUnitPref, bool concise = false) => TankMessage(sample.Transmitter(0), applyUnitPref, concise);

    public static string Get_Tank1_Message(DiveLogSample sample, bool applyUnitPref, bool concise = false) => TankMessage(sample.Transmitter(1), applyUnitPref, concise);

    public static string Get_Tank2_Message(DiveLogSample sample, bool applyUnitPref, bool concise = false) => TankMessage(sample.Transmitter(2), applyUnitPref, concise);

    public static string Get_Tank3_Message(DiveLogSample sample, bool applyUnitPref, bool concise = false) => TankMessage(sample.Transmitter(3), applyUnitPref, concise);

    public static string Get_GasTime_Message(DiveLogSample sample) => FirstText(
        DiveLogParserLocalizedUtil.ParseGasTimeMessage(sample.WAISensorGasTimeRemaining),
        sample.WAISensorGasTimeRemaining.ToString(CultureInfo.CurrentCulture));

    public static string Get_SAC_Message(DiveLogSample sample, bool applyUnitPref, bool concise = false) => FirstText(
        DiveLogParserLocalizedUtil.ParseSacMessage(sample.sac_data),
        concise ? DiveLogParserLocalizedUtil.ParseSacMessage_concise(sample.SAC) : DiveLogParserLocalizedUtil.ParseSacMessage_verbose(sample.SAC),
        PressureText(sample.SAC, applyUnitPref));

    private static string TankMessage(TransmitterReading reading, bool applyUnitPref, bool concise) => FirstText(
        // A dive from a file has pressures without the words they came from; 0 is no code there.
        reading is { Word: 0, Pressure: > 0 } ? "" : DiveLogParserLocalizedUtil.ParseTankMessage(reading.Word),
        concise
            ? DiveLogParserLocalizedUtil.ParseTankMessage_concise(reading.Battery, reading.Pressure)
            : DiveLogParserLocalizedUtil.ParseTankMessage(reading.Battery, reading.Pressure),
        PressureText(reading.Pressure, applyUnitPref));

    private static string PressureText(float psi, bool applyUnitPref)
        => (applyUnitPref ? UnitConverter.ConvertTankUnits(psi, Settings.TankUnit) : psi).ToString(CultureInfo.CurrentCulture);

    private static string FirstText(params ReadOnlySpan<string> texts)
    {
        foreach (var text in texts)
        {
            if (text.Length > 0) return text;
        }
        return "";
    }
}
