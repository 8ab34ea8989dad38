namespace Corvane.Dives;

public static class LogDataUtil
{
    /// <summary>Gives every entry its time; a record kept raw has that of the sample after it and takes none itself.</summary>
    public static void PopulateSampleTimeStamp(IEnumerable<DiveLogSample> samples, float sampleRateSeconds)
    {
        var time = 0f;
        foreach (var sample in samples)
        {
            sample.TimeSinceStartInSeconds = time;
            if (sample.RawBytes is null) time += sampleRateSeconds;
        }
    }
}
