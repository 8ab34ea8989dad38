using System.Globalization;

namespace Corvane.DeviceProtocol;

public static class FirmwareVersionUtil
{
    /// <summary>The number in a version such as "V92 Full"; -1 when there is none.</summary>
    public static int DCFirmwareVersionStringFormatToInt(string version)
    {
        var word = version.Split(' ')[0].ToLowerInvariant().Replace("v", "", StringComparison.Ordinal);
        return int.TryParse(word, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : -1;
    }
}
