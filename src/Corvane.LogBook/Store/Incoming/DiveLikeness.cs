using System.Runtime.InteropServices;
using System.Security.Cryptography;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>What is the same in two records of one UDDF dive, and different in those of two dives.</summary>
/// <param name="ClockTime">Of the dive's start.</param>
/// <param name="Computer">Empty when the file names none.</param>
/// <param name="Profile">A hash of the samples' times and depths.</param>
/// <param name="Texts">
/// What else the file tells of a dive with few samples: buddies who dive together type the same time and depth, for which programs draw
/// the same profile.
/// </param>
internal sealed record DiveLikeness(uint ClockTime, string Computer, string Profile, string Texts)
{
    private const int FewSamples = 20;

    /// <summary>
    /// Whether two dive computers have recorded the dives. Another name alone doesn't tell, as a later export may know more of the same one.
    /// </summary>
    public bool IsOfOtherComputer(DiveLikeness other)
        => Computer.Length > 0 && other.Computer.Length > 0 && Computer != other.Computer && (Profile, Texts) != (other.Profile, other.Texts);

    /// <param name="dive">Decoded from the row.</param>
    public static DiveLikeness Of(log_data row, DiveLog dive)
    {
        var (header, footer, samples) = (dive.DiveLogHeader, dive.DiveLogFooter, dive.DiveLogSamples);
        var points = new (float Time, float Depth)[samples.Count];
        for (var i = 0; i < points.Length; i++) points[i] = (samples[i].TimeSinceStartInSeconds, samples[i].Depth);
        return new(
            header.Timestamp,
            $"{header.ComputerSerialString} {dive.FinalLog.ModelNumberAscii}".Trim(),
            Convert.ToHexString(SHA256.HashData(MemoryMarshal.AsBytes(points.AsSpan()))),
            points.Length >= FewSamples
                ? ""
                : $"{footer.MaxDiveDepth} {footer.DiveTimeInSeconds} {TextsOf(LogDataDiveLogRetrieval.GetDiveLogDetails(row, dive)).ToJson()}");
    }

    private static IEnumerable<string?> TextsOf(DiveLogDetails details)
    {
        // A site may have another id in each export. The start counts as clock time, and what is worked out from the dive says nothing new.
        var place = details.GetEntryPoint();
        return DetailsField.All.Where(field => field.Name is not (nameof(DiveLogDetails.DateAndTime) or nameof(DiveLogDetails.GnssEntryLocation) or nameof(DiveLogDetails.TankProfileData)))
            .Select(field => field.Of(details).Value).Append($"{place?.Position}");
    }
}
