/*
 * Deletes one batch of each of three kinds of the caller's records and reports the counts, those
 * of dives and details twice, under the older names and the syncV3 ones.
 */
namespace Corvane.TestKit;

/// <summary>The older way to delete dives, some with each call.</summary>
public sealed class WipeDataForUser : CloudFunction
{
    public override IReadOnlyList<string> Names => ["WipeDataForUser:PROD"];

    public override object Answer(FunctionCall call)
    {
        var (dives, details, deletes) = (call.Records.DeleteSome(DiveKinds.DiveLogs), call.Records.DeleteSome(DiveKinds.Details), call.Records.DeleteSome(DiveKinds.Deletes));
        return new { logsDeleted = dives, detailsDeleted = details, syncV3DivesDeleted = dives, syncV3DetailsDeleted = details, syncV3DeletesDeleted = deletes, reason = "" };
    }
}
