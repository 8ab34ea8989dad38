using System.Globalization;

namespace Corvane.Dives;

public static class DiveLogGasUtil
{
    public static string CurrentGasPercentToString(int value) => value.ToString("00", CultureInfo.InvariantCulture);

    /// <summary>Oxygen and helium, such as "21/00".</summary>
    public static string GetGasAsString(int o2, int he) => new GasMix(o2, he).ToString();

    public static IReadOnlyList<string> GetOcGasses(DiveLogHeader header) => GasesSet(header.OcGases());

    public static IReadOnlyList<string> GetCcGasses(DiveLogHeader header) => GasesSet(header.CcGases());

    /// <summary>A transmitter's title and serial number, such as "T1 (SN: 563412)".</summary>
    public static string GetDisplayableTankInfo(DiveLog diveLog, DiveTransmitterModel? transmitter) => transmitter is { IsOn: true }
        ? $"{DiveLogByteUtil.GetDisplayableTankTitle(transmitter)} (SN: {DiveLogSerialNumberUtil.FormatAiSerialNumber(diveLog, transmitter.UnformattedSerialNumber)})"
        : LocalizeHelper.Get("dive_details/not_available");

    /// <summary>
    /// A transmitter's first valid pressure in psi, or its last when the samples are given in reverse; −1 when there
    /// is none. Unlike the pressure in a tank profile, it may come from the surface once the dive has begun.
    /// </summary>
    public static int GetTankPressurePsi(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples, int sensorIndex)
    {
        if (!DiveLogTankPressureRetriever.IsInformationRequiredForAiPresentInDiveLog(diveLog, samples)
            || !DiveLogTankPressureRetriever.TransmitterIsInUse(diveLog, sensorIndex))
        {
            return -1;
        }

        var seconds = 0f;
        foreach (var sample in samples.SkipWhile(sample => !DiveLogDepthUtil.IsBelowThreshold(sample, diveLog.DiveLogHeader)))
        {
            seconds += UnitConverter.MsToSeconds(diveLog.DiveLogHeader.SampleRateMs);
            if (seconds > DiveLogTankPressureRetriever.SecondsToSearch) break;
            if (sample.Transmitter(sensorIndex) is { IsValid: true } reading) return reading.Pressure;
        }
        return -1;
    }

    private static string[] GasesSet(IReadOnlyList<GasMix> gases) => [.. gases.Where(gas => gas.IsSet).Select(gas => gas.ToString())];
}
