namespace Corvane.Dives;

public static class DiveLogSampleAverageTemperatureCalculator
{
    public static void SetDiveTemperaturesOnLog(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
        => (diveLog.InterpretedLogData.AverageTemp, diveLog.InterpretedLogData.MinTemp, diveLog.InterpretedLogData.MaxTemp) = GetDiveTemperatures(diveLog, samples);

    /// <summary>
    /// Water temperatures at depth in the dive's unit. Without a reading the average is not a number, and minimum
    /// and maximum stay at the highest and the lowest float.
    /// </summary>
    public static (float Average, float Minimum, float Maximum) GetDiveTemperatures(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        if (samples.Count == 0) return (float.MinValue, float.MaxValue, float.MinValue);

        var metric = DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        var (minimum, maximum, sum, count) = (float.MaxValue, float.MinValue, 0f, 0);
        foreach (var sample in samples)
        {
            if (!DiveLogDepthUtil.IsAtDepth(sample, metric)) continue;
            var temperature = CoreParserUtilities.ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature);
            if (!DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(temperature, metric)) continue;
            minimum = Math.Min(minimum, temperature);
            maximum = Math.Max(maximum, temperature);
            sum += temperature;
            count++;
        }
        return (sum / count, minimum, maximum);
    }
}
