namespace Corvane.Foundation;

/// <summary>
/// The time by which calls are signed and keys expire: the device's, corrected by what a time server or the cloud itself has
/// told. Edits are stamped with <see cref="RemoteDateTime"/> instead.
/// </summary>
public static class CloudClock
{
    private static long _correction;

    public static DateTime UtcNow => MachinePorts.Clock.GetUtcNow().UtcDateTime + Correction;

    public static TimeSpan Correction
    {
        get => new(Volatile.Read(ref _correction));
        set => Volatile.Write(ref _correction, value.Ticks);
    }

    /// <summary>Corrects the clock by the time that a server has just told.</summary>
    public static void Set(DateTime utcNow) => Correction = utcNow - MachinePorts.Clock.GetUtcNow().UtcDateTime;
}
