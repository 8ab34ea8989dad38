/*
 * Converts samples to rows of dive_log_records and back. Both ways use the same map of equal
 * names; reading then also puts together the raw values that the row holds only in parts.
 * ToDiveLogRecords does this for a whole dive and adds the times, which need all samples at once.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Store;

internal static partial class DiveLogMapping
{
    private static readonly RowMap<dive_log_records, DiveLogSample> Samples = new(column => column);

    /// <summary>
    /// The id is worked out at once, but the rows are made only while the caller enumerates, and
    /// anew each time.
    /// </summary>
    public static IEnumerable<dive_log_records> ToDBRecords(DiveLog dive)
    {
        var diveId = DiveLogSerialNumberUtil.GetDiveID(dive);
        return dive.DiveLogSamples.Select(sample => ToDBRecord(sample, diveId));
    }

    public static dive_log_records ToDBRecord(DiveLogSample sample, string diveId)
    {
        var row = new dive_log_records { diveLogId = diveId };
        Samples.Write(sample, row);
        return row;
    }

    public static DiveLogSample ToDiveLogRecord(dive_log_records row)
    {
        var sample = Samples.Read(row, new());

        // The 16 bits as the dive computer recorded them: the status above the pressure.
        sample.sensor0_data = row.aiSensor0_BatteryLevel | row.aiSensor0_PressurePSI / 2;
        // The level is not shifted, so it must already stand in the upper bits: 0x1000 with a
        // pressure of 3000 gives 0x1000 | 1500, which is 0x15DC.
        sample.sensor1_data = row.aiSensor1_BatteryLevel | row.aiSensor1_PressurePSI / 2;
        sample.sensor2_data = row.aiSensor2_BatteryLevel | row.aiSensor2_PressurePSI / 2;
        sample.sensor3_data = row.aiSensor3_BatteryLevel | row.aiSensor3_PressurePSI / 2;
        sample.gasTimeData = row.gasTime;
        sample.sac_data = (int)Math.Round(row.RespiratoryMinuteVolume / 0.01);
        return row is WholeSample whole ? WholeSamples.Read(whole, sample) : sample;
    }

    /// <summary>The samples of a dive with their times.</summary>
    public static DiveLogSample[] ToDiveLogRecords(IReadOnlyList<dive_log_records> rows, int sampleRateMs)
    {
        DiveLogSample[] samples = [.. rows.Select(ToDiveLogRecord)];
        // The first row decides for the whole dive. An empty list takes the other branch.
        if (rows is [WholeSample { RawBytes: null, currentTime: > 0 }, ..])
        {
            // A dive computer's profile begins at 0. This one is from another program, which has times of its own.
            foreach (ref var sample in samples.AsSpan()) sample.TimeSinceStartInSeconds = UnitConverter.MsToSeconds(sample.Time);
        }
        else
        {
            LogDataUtil.PopulateSampleTimeStamp(samples, UnitConverter.MsToSeconds(sampleRateMs));
        }

        return samples;
    }
}
