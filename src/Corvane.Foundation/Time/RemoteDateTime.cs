namespace Corvane.Foundation;

/// <summary>
/// The clock that stamps every edit: the device's UTC time plus the offset learnt from the server, so that edits of
/// installations with wrong clocks can be compared. The offset is 0 until the server has told its time.
/// </summary>
public static class RemoteDateTime
{
    private static long _offsetMilliseconds;

    /// <summary>UTC, in whole milliseconds.</summary>
    public static DateTime UtcNow
        => DateTime.UnixEpoch.AddMilliseconds(
            Math.Round(EpochTimeUtil.EpochTimeSpanUtc.TotalMilliseconds + GetOffsetMs(), MidpointRounding.AwayFromZero));

    public static void SetOffsetMs(long milliseconds) => Volatile.Write(ref _offsetMilliseconds, milliseconds);

    public static long GetOffsetMs() => Volatile.Read(ref _offsetMilliseconds);
}
