/*
 * Answers the latest write time among the caller's dives, details, deletes and raw logs.
 */
namespace Corvane.TestKit;

/// <summary>When something of the dives was written last.</summary>
public sealed class SyncGetUpdateStatus : CloudFunction
{
    public override IReadOnlyList<string> Names => ["SyncGetUpdateStatus:PROD", "SyncGetUpdateStatus"];

    public override object Answer(FunctionCall call)
    {
        // The epoch appended below gives Max a value when there are no records; the answer is then
        // 1970-01-01.
        var times = new[] { DiveKinds.DiveLogs, DiveKinds.Details, DiveKinds.Deletes, DiveKinds.RawLogs }.SelectMany(call.Records.All).Select(record => record.Time);
        return new { status = 0, data = new { lastTimeChange = $"{times.Append(DateTime.UnixEpoch).Max():O}" } };
    }
}
