using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>
/// What one side knows of a dive, in words: "qnf:3-5" is a raw log that was made in the third second and changed in the fifth,
/// "dive:5" a dive's record, "notes:5A" the record of details that device A changed, "gone:5-9" a deletion whose record is later,
/// "edit:4" the last edit of a text. A "damaged" log does not decode, and a "later" one is in a format that nobody here knows.
/// </summary>
internal static class OneDive
{
    public const string Id = "42";

    private static readonly DateTime Start = new(2026, 5, 3, 12, 0, 0, DateTimeKind.Utc);

    public static DateTime At(double second) => Start.AddSeconds(second);

    public static uint UnixTimeAt(double second) => At(second).ToUnixTimeStamp();

    public static LocalListing Here(string words)
    {
        var listing = Fill(new LocalListing(), words);
        var dive = new DiveLog { DiveID = Id, DiveLogHeader = new(), DiveLogDetails = DetailsOf(words), IsDamaged = words.Contains("damaged", StringComparison.Ordinal) };
        return listing.RawLogs.Count + listing.DiveLogs.Count == 0 ? listing : listing with { Dives = new Dictionary<string, DiveLog> { [Id] = dive } };
    }

    public static CloudListing There(string words) => Fill(new CloudListing(), words);

    public static DiveLogDetails DetailsOf(string words)
    {
        var details = new DiveLogDetails(Id);
        if (Times(words, "edit") is [[var edit]]) (details.Notes.Value, details.Notes.Timestamp) = ("Turtles", At(edit));
        return details;
    }

    private static T Fill<T>(T listing, string words) where T : SyncListing => listing with
    {
        RawLogs = [.. new[] { "qnf", "clouddb", "later" }.SelectMany(format => Times(words, format).Select(times => new LogDataSyncItem
        {
            log_id = Id,
            format = "cv-" + format,
            created_unixtime = UnixTimeAt(times[0]),
            modified_unixtime = UnixTimeAt(times[1]),
        }))],
        DiveLogs = Records(words, "dive"),
        Details = Records(words, "notes"),
        Deletes = Records(words, "gone"),
    };

    private static List<SyncV3Metadata> Records(string words, string kind) => Times(words, kind).ConvertAll(times => new SyncV3Metadata
    {
        Id = Id,
        // As they come from a file.
        CreatedTime = DateTime.SpecifyKind(At(times[0]), DateTimeKind.Unspecified),
        LastModifiedServerTime = DateTime.SpecifyKind(At(times[^1]), DateTimeKind.Unspecified),
        LastModifiedDevice = words.Split(kind + ":")[1].Split(' ')[0].TrimStart([.. "0123456789.-"]),
    });

    private static List<double[]> Times(string words, string kind)
        => [.. words.Split(' ').Where(word => word.StartsWith(kind + ":", StringComparison.Ordinal))
            .Select(word => word[(kind.Length + 1)..].TrimEnd('A', 'B').Split('-').Select(time => double.Parse(time, CultureInfo.InvariantCulture)).ToArray())];
}
