using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.Dives;

/// <summary>
/// Names of log files, such as "Varrow 2[1A2B3C4D]#12 2023-5-7 9-3-1.cvlogzp": model, serial number, dive number
/// and start in UTC. A name tells them again where the log itself does not.
/// </summary>
public static partial class DiveLogFileNameUtils
{
    public static string GetDiveLogFileName(string serialNumber, string modelName, int diveNumber, DateTime start)
    {
        modelName = modelName.Trim();
        var extension = modelName == DiveComputersConstId.Brennic ? "cvlogz" : "cvlogzp";
        return string.Create(
            CultureInfo.InvariantCulture,
            $"{modelName}[{serialNumber}]#{diveNumber} {start.Year}-{start.Month}-{start.Day} {start.Hour}-{start.Minute}-{start.Second}.{extension}");
    }

    public static string GetDiveLogFileName(DiveLog diveLog) => GetDiveLogFileName(
        DiveLogSerialNumberUtil.GetSerialString(diveLog),
        DiveLogProductUtil.FriendlyProductName(diveLog.FinalLog),
        // A diver may call a dive "12b"; the file then carries the computer's number.
        DiveLogMetaDataResolver.GetDiveNumber(diveLog).IntTryParseOrDefault(diveLog.DiveLogHeader.DiveNumber),
        DateTime.UnixEpoch.AddSeconds(diveLog.DiveLogHeader.Timestamp));

    /// <summary>Name of an exported dive without its extension; the diver's own texts are in it, so clean it before it names a file.</summary>
    public static string GetExportName(DiveLog diveLog)
    {
        var number = DiveLogMetaDataResolver.GetDiveNumber(diveLog) is { Length: > 0 } known ? "#" + known : "";
        // Another program's dive may name no dive computer, or not its serial number.
        var serial = diveLog.DiveLogDetails.SerialNumber.Trim('0').Length > 0 ? $"[{diveLog.DiveLogDetails.SerialNumber}]" : "";
        var model = DiveLogProductUtil.FriendlyProductName(diveLog.FinalLog);
        if (serial.Length == 0 && model == DiveComputersConstId.Unknown) model = "Dive";
        return string.Create(CultureInfo.InvariantCulture, $"{model}{serial}{number}_{diveLog.DiveLogDetails.DiveDate:yyyy-MM-dd}");
    }

    public static uint GetDiveNumberFromFilename(string? filename)
        => uint.TryParse(Parts(filename)["number"].ValueSpan, CultureInfo.InvariantCulture, out var number) ? number : 0;

    public static uint GetSerialNumberFromFileName(string? filename)
        => uint.TryParse(Parts(filename)["serial"].ValueSpan, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var serial) ? serial : 0;

    /// <summary>Start of the dive in UTC, or the minimum date.</summary>
    public static DateTime GetDiveDateTimeFromFilename(string? filename) => DateTime.TryParseExact(
        Parts(filename)["start"].ValueSpan,
        "yyyy-M-d H-m-s",
        CultureInfo.InvariantCulture,
        DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal,
        out var start) ? start : DateTime.MinValue;

    public static uint GetDiveUnixTimestampFromFilename(string? filename)
        => (uint)Math.Clamp((GetDiveDateTimeFromFilename(filename) - DateTime.UnixEpoch).TotalSeconds, 0, uint.MaxValue);

    private static GroupCollection Parts(string? filename) => FileName().Match(filename ?? "").Groups;

    [GeneratedRegex(@".*\[(?<serial>[0-9A-Fa-f]*)]#(?<number>[0-9]*) (?<start>[0-9]*-[0-9]*-[0-9]* [0-9]*-[0-9]*-[0-9]*)")]
    private static partial Regex FileName();
}
