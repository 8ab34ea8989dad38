/*
 * Answers with the cloud's clock beside the client's, to guests too.
 */
namespace Corvane.TestKit;

public sealed class SystemServerStatus : CloudFunction
{
    public override IReadOnlyList<string> Names => ["SystemServerStatus:PROD", "SystemServerStatus"];

    public override bool IsForGuests => true;

    public override object Answer(FunctionCall call)
    {
        var clientTime = (long?)call.Json["clientTime"] ?? 0;
        var serverTime = call.Cloud.UtcNowInMilliseconds;
        // With 5000 here and 2000 sent the offset is 3000; without a clientTime it is the whole
        // serverTime.
        return new { status = 0, data = new { version = 1, clientTime, serverTime, timeOffset = serverTime - clientTime } };
    }
}
