namespace Corvane.Foundation;

/// <summary>
/// The clock that stamps every edit and signs every call of the cloud: the device's UTC time plus the offset learnt from the server,
/// so that edits of installations with wrong clocks can be compared. The offset is 0 until the server has told its time.
/// </summary>
public static class RemoteDateTime
{
    private static long _offsetMilliseconds;

    /// <summary>UTC, in whole milliseconds.</summary>
    public static DateTime UtcNow
        => DateTime.UnixEpoch.AddMilliseconds(
            Math.Round(EpochTimeUtil.EpochTimeSpanUtc.TotalMilliseconds + GetOffsetMs(), MidpointRounding.AwayFromZero));

    /// <summary>Corrects the clock by the time that a server has just told.</summary>
    public static void Set(DateTime utcNow) => SetOffsetMs((long)(utcNow - MachinePorts.Clock.GetUtcNow().UtcDateTime).TotalMilliseconds);

    public static void SetOffsetMs(long milliseconds) => Volatile.Write(ref _offsetMilliseconds, milliseconds);

    public static long GetOffsetMs() => Volatile.Read(ref _offsetMilliseconds);
}
