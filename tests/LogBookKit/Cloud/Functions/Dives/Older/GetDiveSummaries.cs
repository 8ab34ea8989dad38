/*
 * Lists the dives and then the deletions written since a time, all in one answer, so both counts
 * are the number of items.
 */
using System.Globalization;

namespace Corvane.TestKit;

public sealed class GetDiveSummaries : CloudFunction
{
    public override IReadOnlyList<string> Names => ["GetDiveSummaries"];

    public override object Answer(FunctionCall call)
    {
        // Without RoundtripKind a text ending in Z would turn into local time and miss the record
        // times by the time zone.
        var since = DateTime.Parse((string)call.Json["since"]!, CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind);
        var items = new[] { DiveKinds.DiveLogs, DiveKinds.Deletes }
            .SelectMany(kind => call.Records.Since(kind, since).Select(record => new { Timestamp = record.Time, DiveID = record.Id, Deleted = kind == DiveKinds.Deletes }))
            .ToArray();
        return new { data = new { Items = items, Count = items.Length, ScannedCount = items.Length } };
    }
}
