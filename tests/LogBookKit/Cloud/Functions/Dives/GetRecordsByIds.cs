using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>The records with these ids, as they came; those that there are not are left out.</summary>
public abstract class GetRecordsByIds(string kind, string name, string ids, string records) : CloudFunction
{
    public override IReadOnlyList<string> Names => [name];

    public override object Answer(FunctionCall call)
    {
        string[] asked = [.. call.Json[ids]!.Values<string>()!];
        string[] leftOut = call.LeavesOut ? [.. asked.Where((_, place) => place % 2 == 0)] : [];
        return new Dictionary<string, object>
        {
            ["UnprocessedIds"] = leftOut,
            [records] = call.Records.Find(kind, asked.Except(leftOut)).Where(record => record.Body.Length > 0).Select(record => new JRaw(record.Body)),
            ["ErrorCode"] = 0,
        };
    }
}
