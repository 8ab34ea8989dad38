namespace Corvane.Foundation.Tests;

/// <summary>What the provider has published as right signatures.</summary>
public class IAMV4SignerTests
{
    private const string Secret = "wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY";

    [Theory]
    [InlineData("", "", "5da7c1a2acd57cee7505fc6676e4e544621c30862966e37dddb68e92efbe5d6b")]
    [InlineData("application/x-www-form-urlencoded", "Param1=value1", "ff11897932ad3f4e8b18135d722051e5ac45fc38421b1da7b9d196a0fe09473a")]
    public void The_published_requests_get_the_published_signatures(string contentType, string body, string signature)
    {
        var headers = new Dictionary<string, string> { ["Host"] = "example.amazonaws.com", ["X-Amz-Date"] = "20150830T123600Z" };
        if (contentType.Length > 0) headers["Content-Type"] = contentType;
        var (request, _, _) = IAMV4Signer.CreateCanonicalRequest(headers, "POST", body, "/");
        var (text, _) = IAMV4Signer.StringToSign(request, "20150830T123600Z", "20150830", "us-east-1", "service");
        Assert.Equal(signature, IAMV4Signer.CalculateSignature(Secret, text, "20150830", "us-east-1", "service"));
    }

    [Fact]
    public void A_request_is_sent_with_what_was_signed()
    {
        var headers = new OrderedDictionary<string, string>
        {
            ["X-Amz-Security-Token"] = "token",
            ["X-Amzn-Trace-Id"] = "trace",
            ["X-Amz-Content-SHA256"] = "hash",
            ["Content-Type"] = "application/json",
        };
        IAMV4Signer.ComputeYourWantedAuthorizationHeaders(
            headers, "AKIDEXAMPLE", Secret, "POST", "https://abc.appsync-api.eu-west-1.amazonaws.com/graphql", "{}", new(2024, 1, 2, 3, 4, 5, DateTimeKind.Utc));
        Assert.Equal(["Content-Type", "X-Amz-Date", "Host", "X-Amz-Security-Token", "X-Amzn-Trace-Id", "Authorization"], headers.Keys);
        Assert.Equal(("application/json", "20240102T030405Z", "abc.appsync-api.eu-west-1.amazonaws.com"), (headers["Content-Type"], headers["X-Amz-Date"], headers["Host"]));
        Assert.StartsWith(
            "AWS4-HMAC-SHA256 Credential=AKIDEXAMPLE/20240102/eu-west-1/appsync/aws4_request, SignedHeaders=content-type;host;x-amz-date;x-amz-security-token, Signature=",
            headers["Authorization"],
            StringComparison.Ordinal);
    }

    [Fact]
    public void The_headers_that_open_a_websocket_are_signed_for_its_address()
    {
        var json = SubscriptionAuthorizationHeaderUtil.CreateIAMAuthorizationHeaderJson(
            "AKIDEXAMPLE", Secret, "token", "https://abc.appsync-api.eu-west-1.amazonaws.com/graphql/connect");
        Assert.Matches(
            """^{"Content-Type":"application/x-amz-json-1.0","X-Amz-Date":"\d{8}T\d{6}Z","Host":"abc.appsync-api.eu-west-1.amazonaws.com","X-Amz-Security-Token":"token","Authorization":"AWS4-[^"]*"}$""",
            json);
    }

    [Fact]
    public void Neither_keys_nor_tokens_are_told_to_the_log()
    {
        var told = "";
        IAMV4Signer.Logger = text => told += text;
        IAMV4Signer.ComputeYourWantedAuthorizationHeaders(new() { ["X-Amz-Security-Token"] = "session-token" }, "AKIDEXAMPLE", Secret, "POST", "http://127.0.0.1:8080/graphql", "{}");
        IAMV4Signer.Logger = null;
        Assert.Contains("127.0.0.1:8080/graphql", told, StringComparison.Ordinal);
        Assert.Contains("/us-east-1/appsync/", told, StringComparison.Ordinal);
        Assert.DoesNotContain("session-token", told, StringComparison.Ordinal);
        Assert.DoesNotContain(Secret, told, StringComparison.Ordinal);
    }
}
