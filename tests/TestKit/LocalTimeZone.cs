using Xunit;

namespace Corvane.TestKit;

/// <summary>Puts the process into another time zone, such as "Asia/Tokyo", for as long as the test runs.</summary>
public sealed class LocalTimeZone : IDisposable
{
    private readonly string? _former = Environment.GetEnvironmentVariable("TZ");

    public LocalTimeZone(string id)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows keeps its own time zone.");
        Use(id);
    }

    public void Dispose() => Use(_former);

    private static void Use(string? id)
    {
        Environment.SetEnvironmentVariable("TZ", id);
        TimeZoneInfo.ClearCachedData();
    }
}
