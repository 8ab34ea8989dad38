using Corvane.Dives;
using static Corvane.Dives.DiveLogModeUtils;

namespace Corvane.LogBook.Graph;

/// <summary>The gas at the start of the dive and every change of gas or circuit.</summary>
internal sealed class GraphSampleGasSwitches : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var switches = new GraphEventData();
        var hasGas = diveLog.DiveLogHeader.DisplayMode is not (MODE_FREEDIVE or MODE_GUAGE);
        (int, int, int)? breathed = null;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            var gas = (sample.CurrentGasO2Percent, sample.CurrentGasHePercent, sample.CircuitMode);
            if (!hasGas || gas == breathed) continue;
            // The first gas was breathed from the surface on, also where samples begin later.
            var time = breathed is null ? 0 : (int)sample.TimeSinceStartInSeconds;
            breathed = gas;
            switches.EventDataObjectList.Add(new(time, TextOf(diveLog, sample)));
        }

        return switches;
    }

    /// <summary>Such as "OC: 21/00".</summary>
    private static string TextOf(DiveLog dive, DiveLogSample sample)
    {
        var circuit = GetCircuitModeName(dive, sample.CircuitMode, sample.CircuitSwitchType).Split('/')[0];
        return $"{circuit}: {DiveLogGasUtil.GetGasAsString(sample.CurrentGasO2Percent, sample.CurrentGasHePercent)}";
    }
}
