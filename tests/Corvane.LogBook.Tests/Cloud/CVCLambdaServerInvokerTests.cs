/*
 * Lets a local cloud's echo function return whatever text the request carries under "answer", so
 * that the test dictates the raw reply and checks the code, message and payload the invoker makes
 * of it. One invoker and one set of credentials serve all steps but the last, so their order
 * counts: replies first, then expired keys, then withdrawn web tokens.
 */
using Corvane.LogBook.Cloud;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public class CVCLambdaServerInvokerTests
{
    [Fact]
    public async Task Only_an_answer_without_an_error_is_a_success()
    {
        using var folder = new TemporaryFolder();
        using var log = new CapturedLog();
        using var cloud = new LocalCloud(folder.Path);
        cloud.Functions.Add(new Echo());
        var login = new LambdAuthLogin(cloud.Deployment);
        var credentials = new AccessCredentials { Credentials = login.CredentialsOf(cloud.SignIn("ines@example.com")) };
        var invoker = new CVCLambdaServerInvoker(login);

        Assert.Equal((0, "", "{}"), await Invoke("{}"));
        Assert.Equal((7, "full", """{"errorCode":7,"failureMessage":"full"}"""), await Invoke("""{"errorCode":7,"failureMessage":"full"}"""));
        Assert.Contains(log.Lines, line => line.Contains("RemoteInvoker[echo] ErrorCode: 7 FailureMessage: full"));
        // None of these is a JSON object. The invoker must report -1 here, whereas the readable
        // object "{}" without an errorCode counts as 0.
        foreach (var unreadable in new[] { "", "null", "<html>", "[]" }) Assert.Equal(-1, (await Invoke(unreadable)).Code);

        // Its keys are renewed with the web token, and the call goes on.
        cloud.Keys.ExpireAll();
        Assert.Equal(0, (await Invoke("{}")).Code);
        // With the web token gone too, expired keys can't be renewed, and the refusal becomes the
        // message.
        cloud.Keys.WithdrawWebTokens();
        cloud.Keys.ExpireAll();
        var refused = await Invoke("{}");
        Assert.Equal((-1, "ExpiredTokenException: Token expired or withdrawn."), (refused.Code, refused.Message));
        // Without a login the invoker still returns a response with -1 instead of throwing.
        Assert.Equal(-1, (await new CVCLambdaServerInvoker(null).Invoke("echo", credentials, "{}")).Code);

        async Task<(int Code, string Message, string Payload)> Invoke(string answer)
        {
            var response = await invoker.Invoke("echo", credentials, new { answer }.ToJson());
            return (response.Code, response.Message, response.JsonPayload);
        }
    }

    private sealed class Echo : CloudFunction
    {
        public override IReadOnlyList<string> Names => ["echo"];

        public override object Answer(FunctionCall call) => (string)call.Json["answer"]!;
    }
}
