/*
 * Stores each of the details under its DiveID in place of former ones; of a repeated id the last
 * stays.
 */
namespace Corvane.TestKit;

public sealed class PutDiveDetails : CloudFunction
{
    public override IReadOnlyList<string> Names => ["PutDiveDetails"];

    public override object Answer(FunctionCall call)
    {
        foreach (var details in call.Json["DiveLogDetails"]!) call.Records.Put(DiveKinds.Details, (string)details["DiveID"]!, details);
        return new { };
    }
}
