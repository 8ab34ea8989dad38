using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>
/// Takes in records and what sync knows of them, which need not come with the same call. Whoever has an old token has not seen
/// what others wrote, and is refused.
/// </summary>
/// <param name="id">Where a record has its id.</param>
public abstract class PutRecords(string kind, string name, string records, string id) : CloudFunction
{
    public override IReadOnlyList<string> Names => [name];

    public override object Answer(FunctionCall call)
    {
        var token = (string?)call.Json["Token"];
        var bodies = call.Json[records]!.ToDictionary(record => (string)record.SelectToken(id)!);
        var metadata = call.Json["SyncV3MetaDatas"]!.ToDictionary(metadata => (string)metadata["Id"]!);
        string[] leftOut = call.LeavesOut ? [.. bodies.Keys.Where((_, place) => place % 2 == 0)] : [];
        foreach (var key in leftOut) _ = (bodies.Remove(key), metadata.Remove(key));
        // Nobody misses a thing when nothing is written.
        var next = bodies.Count + metadata.Count == 0 && token == call.Records.SyncToken(kind) ? token : call.Records.Write(kind, token, () =>
        {
            foreach (var key in bodies.Keys.Union(metadata.Keys))
            {
                var former = call.Records.Find(kind, key);
                call.Records.Put(kind, key, (object?)bodies.GetValueOrDefault(key) ?? former?.Body ?? "", (object?)metadata.GetValueOrDefault(key) ?? former?.Metadata);
            }
        });
        return next is null
            ? new { ErrorCode = CloudRecords.TokenMismatch, ErrorMessage = "The sync token is old." }
            : new { UnprocessedItems = leftOut, ServerUpdateTime = call.Cloud.UtcNow, ErrorCode = 0, Token = next };
    }
}
