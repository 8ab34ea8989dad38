namespace Corvane.Dives;

public static class LogDataUtil
{
    /// <summary>Whether dives of this header mode are kept in the cloud too.</summary>
    public static bool IsLogSyncable(int headerMode) => headerMode is DiveLogModeUtils.MODE_AVELO or < 8 or > 35;

    /// <summary>Gives every entry its time; a record kept raw has that of the sample after it and takes none itself.</summary>
    public static void PopulateSampleTimeStamp(IList<DiveLogSample> samples, float sampleRateSeconds)
    {
        var time = 0f;
        for (var i = 0; i < samples.Count; i++)
        {
            var sample = samples[i] with { TimeSinceStartInSeconds = time };
            samples[i] = sample;
            if (sample.RawBytes is null) time += sampleRateSeconds;
        }
    }
}
