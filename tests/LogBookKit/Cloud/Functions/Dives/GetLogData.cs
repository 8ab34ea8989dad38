/*
 * Answers the caller's raw logs together with their sync token. Expected and Count are both the
 * number of logs found, so an id without a log does not show in them.
 */
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>Raw logs, or only some of their fields; without ids all of them.</summary>
public sealed class GetLogData : CloudFunction
{
    public override IReadOnlyList<string> Names => ["GetLogData:PROD-2-8-4"];

    public override object Answer(FunctionCall call)
    {
        var (ids, fields) = (call.Json["logIds"]!.Values<string>().ToArray(), call.Json["selectFields"]!.Values<string>().ToHashSet());
        var logs = (ids.Length == 0 ? call.Records.All(DiveKinds.RawLogs) : call.Records.Find(DiveKinds.RawLogs, ids!)).Select(record => Select(record.Body, fields)).ToArray();
        return new { UserId = call.IdentityId, SyncToken = call.Records.SyncToken(DiveKinds.RawLogs), Expected = logs.Length, Count = logs.Length, Logs = logs };
    }

    /// <summary>
    /// Without fields the stored text goes out unparsed. A field that a log does not have is simply
    /// absent.
    /// </summary>
    private static JToken Select(string log, HashSet<string?> fields)
        => fields.Count == 0 ? new JRaw(log) : new JObject(JObject.Parse(log).Properties().Where(field => fields.Contains(field.Name)));
}
