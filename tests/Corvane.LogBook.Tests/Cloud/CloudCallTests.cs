using Corvane.LogBook.Cloud;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.Cloud;

public class CloudCallTests
{
    [Fact]
    public async Task A_guest_asks_for_the_server_s_status()
    {
        using var folder = new TemporaryFolder();
        using var cloud = new LocalCloud(folder.Path);
        var answer = await new LambdAuthLogin(cloud.Deployment).InvokeLambdaUnauth("SystemServerStatus:PROD", """{"clientTime": 5}""");
        Assert.True(answer.succeeded, answer.FailureMessage);
        Assert.Equal(5, (long)answer.responseObject.FromJson<JObject>()!["data"]!["clientTime"]!);
    }

    [Fact]
    public async Task A_diver_calls_with_keys_for_his_web_token()
    {
        using var folder = new TemporaryFolder();
        using var cloud = new LocalCloud(folder.Path);
        cloud.Functions.Add(new Echo());
        var ines = cloud.SignIn("ines@example.com");
        var login = new LambdAuthLogin(cloud.Deployment);
        var answer = await login.InvokeLambdaAsync("Echo:PROD-1-4-2", new { UserID = ines.IdentityId }.ToJson(), login.CredentialsOf(ines));
        Assert.True(answer.succeeded, answer.FailureMessage);
        Assert.Equal(ines.IdentityId, answer.responseObject);
    }

    private sealed class Echo : CloudFunction
    {
        public override IReadOnlyList<string> Names => ["Echo:PROD-1-4-2"];

        public override object Answer(FunctionCall call) => call.IdentityId;
    }
}
