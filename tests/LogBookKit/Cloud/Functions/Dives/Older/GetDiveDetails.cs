/*
 * Answers the stored details of the dives asked for, in the order of the ids, without those not
 * found.
 */
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

public sealed class GetDiveDetails : CloudFunction
{
    public override IReadOnlyList<string> Names => ["GetDiveDetails"];

    public override object Answer(FunctionCall call)
        => new { data = call.Records.Find(DiveKinds.Details, call.Json["diveIDs"]!.Values<string>()!).Select(record => new JRaw(record.Body)) };
}
