using System.Globalization;

namespace Corvane.Dives;

/// <summary>A tank's start pressure from its transmitter, or its end pressure when the samples are given in reverse.</summary>
public static class DiveLogTankPressureRetriever
{
    internal const float SecondsToSearch = 120f;
    private const int LastVersionWithTwoTransmitters = 12;

    /// <summary>The first valid reading within two minutes at depth, in psi; empty when there is none.</summary>
    public static string GetTankSamplePressuresPsi(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples, int sensorIndex)
    {
        if (samples.Count == 0 || !AiDataIsValid(diveLog, samples, sensorIndex)) return "";
        var pressure = GetFirstValidPressure(diveLog, samples, sensorIndex);
        return pressure < 0 ? "" : pressure.ToString(CultureInfo.InvariantCulture);
    }

    public static bool AiDataIsValid(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples, int sensorIndex)
        => IsFromAnotherProgram(diveLog)
        || (IsInformationRequiredForAiPresentInDiveLog(diveLog, samples) && TransmitterIsInUse(diveLog, sensorIndex));

    public static bool IsInformationRequiredForAiPresentInDiveLog(DiveLog diveLog, IReadOnlyList<DiveLogSample>? samples)
        => samples is not null
        && diveLog.DiveLogHeader?.DisplayMode != DiveLogModeUtils.MODE_FREEDIVE
        && DiveLogAIUtil.IsAIEnabled(diveLog);

    /// <summary>Older logs know two transmitters and do not say which of them are on.</summary>
    public static bool TransmitterIsInUse(DiveLog diveLog, int sensorIndex)
        => DiveLogMetaDataResolver.GetLogVersion(diveLog) <= LastVersionWithTwoTransmitters
            ? sensorIndex < 2
            : TankTransmitterProfileRetriever.GetTransmitterProfileForDive(diveLog)[sensorIndex].IsOn;

    /// <summary>Dives from other programs don't say which transmitters there were. Where none was, the samples hold 0.</summary>
    private static bool IsFromAnotherProgram(DiveLog diveLog) => diveLog.InterpretedLogData.DiveLogDataFormat == "uddf";

    private static int GetFirstValidPressure(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples, int sensorIndex)
    {
        var metric = DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        var secondsAtDepth = 0f;
        foreach (var sample in samples)
        {
            if (!DiveLogDepthUtil.IsAtDepth(sample, metric)) continue;
            if (secondsAtDepth >= SecondsToSearch) break;
            if (sample.Transmitter(sensorIndex) is { IsValid: true, Pressure: > 0 and var pressure }) return pressure;
            secondsAtDepth += UnitConverter.MsToSeconds(diveLog.DiveLogHeader.SampleRateMs);
        }
        return -1;
    }
}
