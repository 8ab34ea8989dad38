/*
 * Removes dive records with an empty body, which PutRecords makes when metadata comes without its
 * record, and answers how many went.
 */
namespace Corvane.TestKit;

/// <summary>Forgets what sync knows of records that there are not.</summary>
public sealed class RepairV3SyncMetadata : CloudFunction
{
    public override IReadOnlyList<string> Names => ["RepairV3SyncMetadata:PROD"];

    public override object Answer(FunctionCall call)
    {
        var forgotten = 0;
        // Count does the removing as it goes, and counts only records that were really deleted.
        foreach (var kind in new[] { DiveKinds.DiveLogs, DiveKinds.Details, DiveKinds.Deletes })
            forgotten += call.Records.All(kind).Where(record => record.Body.Length == 0).Count(record => call.Records.Remove(kind, record.Id));
        return new { status = 0, forgotten };
    }
}
