/*
 * Takes apart the log that PutDiveLog has put together. For an unknown dive both members are null,
 * not an error.
 */
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

public sealed class GetDiveLog : CloudFunction
{
    public override IReadOnlyList<string> Names => ["GetDiveLog"];

    public override object Answer(FunctionCall call)
    {
        var dive = call.Records.Find(DiveKinds.DiveLogs, (string)call.Json["diveID"]!)?.Body.FromJson<JObject>();
        return new { diveLog = dive?["DiveLog"], records = dive?["CompressedRecords"] };
    }
}
