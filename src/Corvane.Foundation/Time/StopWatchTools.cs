using System.Globalization;

namespace Corvane.Foundation;

public static class StopWatchTools
{
    /// <summary>The name, then hours, minutes, seconds and hundredths. Whole days are not shown.</summary>
    public static string FormattedElapsed(TimeSpan elapsed, string name, string prefix = "", string suffix = "") => string.Create(
        CultureInfo.InvariantCulture,
        $"{prefix}{name} {elapsed.Hours:00}:{elapsed.Minutes:00}:{elapsed.Seconds:00}.{elapsed.Milliseconds / 10:00}{suffix}");
}
