namespace Corvane.Dives;

public static class LogDataUtil
{
    /// <summary>Whether dives of this header mode are kept in the cloud too.</summary>
    public static bool IsLogSyncable(int headerMode) => headerMode is DiveLogModeUtils.MODE_AVELO or < 8 or > 35;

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
