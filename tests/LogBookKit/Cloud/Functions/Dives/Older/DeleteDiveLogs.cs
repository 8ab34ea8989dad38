/*
 * Removes each dive with its details and keeps a record of the deletion, which GetDiveSummaries
 * lists later. An id that had no dive gets such a record too.
 */
namespace Corvane.TestKit;

public sealed class DeleteDiveLogs : CloudFunction
{
    public override IReadOnlyList<string> Names => ["DeleteDiveLogs"];

    public override object Answer(FunctionCall call)
    {
        foreach (var deletion in call.Json["deleteEvents"]!)
        {
            var id = (string)deletion["DiveID"]!;
            call.Records.Remove(DiveKinds.DiveLogs, id);
            call.Records.Remove(DiveKinds.Details, id);
            call.Records.Put(DiveKinds.Deletes, id, new { DiveID = id, DeletedAsOf = deletion["Timestamp"] });
        }

        return new { };
    }
}
