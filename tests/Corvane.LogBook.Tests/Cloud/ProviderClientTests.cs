/*
 * Runs the aws command-line program against the local cloud. The test signs a user in, gets
 * temporary keys and uploads a file with ObjectStorage; the program then calls a function, assumes
 * a role, asks for an identity and fetches the uploaded file. Ask starts one process per call and
 * returns its output and errors as one text. Where the program cannot be run, the test is skipped.
 */
using System.ComponentModel;
using System.Diagnostics;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.Cloud;

/// <summary>The provider's own client speaks with the test kit's cloud: so both that and our signatures are as they must be.</summary>
public class ProviderClientTests
{
    [Fact]
    public async Task The_provider_s_client_is_answered_as_we_are()
    {
        Assert.SkipUnless(await IsInstalled(), "The provider's client is not installed: see .ci/run.");
        using var folder = new TemporaryFolder();
        using var cloud = new LocalCloud(folder.File("cloud"));
        var login = new LambdAuthLogin(cloud.Deployment);
        var ines = cloud.SignIn("ines@example.com");
        var keys = (await login.RefreshTemporaryCredentials(ines.UserName, ines.Token, TestContext.Current.CancellationToken)).TemporaryCredentials!;

        // Spaces, a comma and a plus sign have to survive the escaping in request paths: the
        // object is found again only if upload and client mean the same key.
        var source = folder.File("dives, all of them +1.zip");
        await File.WriteAllBytesAsync(source, [.. Enumerable.Range(0, 100_000).Select(number => (byte)number)]);
        var upload = await new ObjectStorage(cloud.Deployment).UploadFileToS3(login.CredentialsOf(ines), source, ines.UserName);
        Assert.Equal(("ines@example.com_dives, all of them +1.zip", null), (upload.Key, upload.Failure));

        // Each Ask runs until its first await, so the five processes work side by side. The tuple
        // holds their tasks, and each must be awaited before the file it writes is read.
        var (status, refused, role, identity, got) = (
            Ask(keys, "lambda", "invoke", "--function-name", "SystemServerStatus:PROD", folder.File("status")),
            Ask(keys with { SecretKey = "wrong" }, "lambda", "invoke", "--function-name", "SystemServerStatus:PROD", folder.File("refused")),
            Ask(null, "sts", "assume-role-with-web-identity", "--role-arn", LocalCloud.Role, "--role-session-name", "test", "--web-identity-token", ines.Token),
            Ask(null, "cognito-identity", "get-id", "--identity-pool-id", LocalCloud.IdentityPool),
            Ask(keys, "s3api", "get-object", "--bucket", LocalCloud.Bucket, "--key", upload.Key, folder.File("got")));
        Assert.Contains("200", await status, StringComparison.Ordinal);
        Assert.Contains("\"serverTime\"", await File.ReadAllTextAsync(folder.File("status")), StringComparison.Ordinal);
        Assert.Contains("InvalidSignatureException", await refused, StringComparison.Ordinal);
        Assert.Equal(ines.IdentityId, (string?)JObject.Parse(await role)["SubjectFromWebIdentityToken"]);
        Assert.StartsWith("us-east-1:", (string?)JObject.Parse(await identity)["IdentityId"], StringComparison.Ordinal);
        await got;
        Assert.Equal(await File.ReadAllBytesAsync(source), await File.ReadAllBytesAsync(folder.File("got")));

        async Task<string> Ask(TemporaryCredentials? credentials, params string[] arguments)
        {
            var start = new ProcessStartInfo("aws", [.. arguments, "--endpoint-url", cloud.Address.AbsoluteUri, "--region", "us-east-1", "--output", "json"])
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            };
            if (credentials is null) start.ArgumentList.Add("--no-sign-request");
            // The environment starts as a copy of this process's own. Overwriting these three, or
            // leaving them out with null, keeps keys set there from reaching the client.
            start.Environment["AWS_ACCESS_KEY_ID"] = credentials?.AccessKeyId;
            start.Environment["AWS_SECRET_ACCESS_KEY"] = credentials?.SecretKey;
            start.Environment["AWS_SESSION_TOKEN"] = credentials?.SessionToken;
            using var client = Process.Start(start)!;
            // Both streams are read at once. If the errors had to wait for the output, a client
            // that filled the error pipe would block and never end its output.
            var errors = client.StandardError.ReadToEndAsync();
            return await client.StandardOutput.ReadToEndAsync() + await errors;
        }
    }

    private static async Task<bool> IsInstalled()
    {
        try
        {
            using var client = Process.Start(new ProcessStartInfo("aws", "--version") { RedirectStandardOutput = true, RedirectStandardError = true })!;
            await client.WaitForExitAsync();
            return client.ExitCode == 0;
        }
        catch (Win32Exception)
        {
            // Process.Start throws this exception when the system cannot start such a program.
            return false;
        }
    }
}
