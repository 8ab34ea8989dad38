/*
 * Calls functions of a local cloud through LambdaServerInvoker and checks that code and message
 * tell the outcomes apart. The order of the steps matters, as the later ones spoil the cloud for
 * the earlier: first a good answer, a bad payload and an unknown name, then expired keys, then no
 * cloud at all.
 */
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public class LambdaServerInvokerTests
{
    [Fact]
    public async Task A_failed_call_is_no_success()
    {
        using var folder = new TemporaryFolder();
        using var cloud = new LocalCloud(folder.Path);
        var keys = cloud.Keys.Issue("", TimeSpan.FromHours(1));
        var credentials = new AccessCredentials { AccessKeyId = keys.AccessKeyId, SecretAccessKey = keys.SecretKey, SessionToken = keys.SessionToken };
        var invoker = new LambdaServerInvoker(cloud.Deployment);

        var answer = await invoker.Invoke("SystemServerStatus", credentials, """{"clientTime":5}""");
        Assert.Equal((0, "Success"), (answer.Code, answer.Message));
        Assert.StartsWith("""{"status":0""", answer.JsonPayload, StringComparison.Ordinal);
        Assert.Equal(-1, (await invoker.Invoke("SystemServerStatus", credentials, "no JSON")).Code);
        Assert.Equal(404, (await invoker.Invoke("Unknown", credentials, "{}")).Code);
        cloud.Keys.ExpireAll();
        var expired = await invoker.Invoke("SystemServerStatus", credentials, "{}");
        Assert.Equal((403, "ExpiredTokenException: The security token included in the request is expired"), (expired.Code, expired.Message));
        // Disposed early so that nobody answers the next call. The using declaration disposes it
        // once more at the end.
        cloud.Dispose();
        Assert.Equal(CloudAnswer.NetworkUnavailable, (await invoker.Invoke("SystemServerStatus", credentials, "{}")).Message);
    }
}
