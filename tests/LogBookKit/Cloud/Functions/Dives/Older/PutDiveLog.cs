/*
 * Stores a dive as two records under the DiveID of its details: the log with its compressed
 * records, as GetDiveLog reads it, and the details by themselves.
 */
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

public sealed class PutDiveLog : CloudFunction
{
    public override IReadOnlyList<string> Names => ["PutDiveLog"];

    public override object Answer(FunctionCall call)
    {
        var id = (string)call.Json["details"]!["DiveID"]!;
        call.Records.Put(DiveKinds.DiveLogs, id, new JObject { ["CompressedRecords"] = call.Json["records"], ["DiveLog"] = call.Json["diveLog"] });
        call.Records.Put(DiveKinds.Details, id, call.Json["details"]!);
        return new { diveID = id };
    }
}
