using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>The records with these ids, as they came; those that there are not are left out.</summary>
public abstract class GetRecordsByIds(string kind, string name, string ids, string records) : CloudFunction
{
    public override IReadOnlyList<string> Names => [name];

    public override object Answer(FunctionCall call) => new Dictionary<string, object>
    {
        ["UnprocessedIds"] = Array.Empty<string>(),
        [records] = call.Records.Find(kind, call.Json[ids]!.Values<string>()!).Where(record => record.Body.Length > 0).Select(record => new JRaw(record.Body)),
        ["ErrorCode"] = 0,
    };
}
