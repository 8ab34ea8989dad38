/*
 * Stores the logs under their log_id, all or none, and answers the new sync token.
 */
namespace Corvane.TestKit;

/// <summary>Takes in raw logs, whose writers know of no token.</summary>
public sealed class PutLogdata : CloudFunction
{
    public override IReadOnlyList<string> Names => ["PutLogdata:PROD-2-8-4"];

    public override object Answer(FunctionCall call)
    {
        // The token just read stands in for the one the caller does not send, so that Write
        // accepts it and renews it.
        var token = call.Records.Write(DiveKinds.RawLogs, call.Records.SyncToken(DiveKinds.RawLogs), () =>
        {
            foreach (var log in call.Json["LogDatas"]!) call.Records.Put(DiveKinds.RawLogs, (string)log["log_id"]!, log);
        });
        return new { UserId = call.IdentityId, ErrorCode = 0, Token = token, ServerUpdateTime = call.Cloud.UtcNow };
    }
}
