using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>Names the files that come from older dive computers. What a dive computer says of itself can't lead out of their folder.</summary>
internal static class DiveLogFileNameUtilLegacy
{
    /// <summary>More would leave no room for the dive's number and time, by which files differ.</summary>
    private const int LongestText = 40;

    public static string GetDiveLogFileName(DiveComputer device, uint logNumber, DateTime time)
        => SafeFileName.FromText(DiveLogFileNameUtils.GetDiveLogFileName(Shorten(device.SerialNumber), Shorten(device.Description), (int)logNumber, time));

    public static string GetDiagnosticLogFileName(DiveComputer device, uint logNumber, DateTime time) => SafeFileName.FromText(string.Create(
        CultureInfo.InvariantCulture,
        $"{Shorten(device.Description)}[{Shorten(device.SerialNumber)}]#{logNumber} {time.Year}-{time.Month}-{time.Day} {time.Hour}-{time.Minute}-{time.Second}.cvlogzp.diag"));

    private static string Shorten(string text) => text[..Math.Min(text.Length, LongestText)];
}
