namespace Corvane.Foundation;

/// <summary>The epoch that stored times count from: 1970-01-01 00:00:00 UTC.</summary>
public static class EpochTimeUtil
{
    public static readonly DateTime EpochDateTime = DateTime.UnixEpoch;

    public static DateTime NewEpochDateTimeUtc => DateTime.UnixEpoch;

    /// <summary>The device's own time since the epoch.</summary>
    public static TimeSpan EpochTimeSpanUtc => MachinePorts.Clock.GetUtcNow().UtcDateTime - DateTime.UnixEpoch;
}
