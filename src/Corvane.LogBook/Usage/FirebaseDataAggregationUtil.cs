using System.Globalization;

namespace Corvane.LogBook.Usage;

/// <summary>Finds the range under which a figure is counted.</summary>
internal static class FirebaseDataAggregationUtil
{
    public static string DiveCountCategory(int count) => count switch
    {
        <= 1 => count.ToString(CultureInfo.InvariantCulture),
        <= 5 => "2-5",
        <= 10 => "6-10",
        <= 50 => "11-50",
        <= 100 => "51-100",
        <= 500 => "101-500",
        <= 1000 => "501-1000",
        _ => "> 1000",
    };

    public static string FirmwareCategory(int version, string? deviceName)
    {
        if (string.IsNullOrEmpty(deviceName)) return "unknown / failed";
        var isWatch = deviceName.Contains("hessik", StringComparison.OrdinalIgnoreCase) || deviceName.Contains("lorrin", StringComparison.OrdinalIgnoreCase);
        // Some names don't quite match their ranges. They stay, since the figures of many years are kept under them.
        return (isWatch, version) switch
        {
            (true, <= 9) => "< 10 dw",
            (true, <= 19) => "11-20 dw",
            (true, _) => string.Create(CultureInfo.InvariantCulture, $"{version} dw"),
            (false, <= 32) => "< 33 dc",
            (false, <= 59) => "33-60 dc",
            (false, <= 79) => "61-90 dc",
            _ => string.Create(CultureInfo.InvariantCulture, $"{version} dc"),
        };
    }
}
