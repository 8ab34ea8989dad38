using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>
/// The partner's service: a page where a diver lets the application send dives, which leads back to it, and the place where these
/// arrive. In <see cref="CloudFaults"/> it has the name "diveLogs".
/// </summary>
public sealed class PartnerHost : CloudHost
{
    private const string Tokens = "partner tokens";
    private const string Dives = "partner dives";

    /// <summary>What has arrived, by the ids of the dives.</summary>
    public static IReadOnlyDictionary<string, JObject> DivesIn(LocalCloud cloud)
        => cloud.RecordsOf("").All(Dives).ToDictionary(record => record.Id, record => JObject.Parse(record.Body));

    /// <summary>The link with which the page leads back. Its key ends in signs that a link has to write in another way.</summary>
    public static string Allow(LocalCloud cloud, string redirectUri, string state)
    {
        var token = $"{Guid.NewGuid():N}/+==";
        cloud.RecordsOf("").Put(Tokens, token.Split('/')[0], token);
        return $"{redirectUri}#access_token={Uri.EscapeDataString(token)}&token_type=bearer&state={Uri.EscapeDataString(state)}";
    }

    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud)
    {
        routes.MapGet("/partner/auth.html", (HttpContext context) =>
        {
            var query = context.Request.Query;
            var isKnown = query["client_id"] == cloud.Deployment.PartnerClientId && query["redirect_uri"] == "cvc://cvoauth" && query["scope"] == "divelogs";
            cloud.Log($"The partner's page: {(isKnown ? "shown" : "refused")}");
            if (!isKnown) return context.Answer("<h1>Who are you?</h1>", 400, "text/html");
            return context.Answer(
                $"""
                <!doctype html><title>Avelo</title>
                <h1>May Corvane send your dives here?</h1>
                <p><a href="{Allow(cloud, query["redirect_uri"]!, query["state"]!)}">Allow</a></p>
                """,
                contentType: "text/html");
        });
        routes.MapPost("/partner/diveLogs", async (HttpContext context) =>
        {
            using var body = new StreamReader(context.Request.Body);
            var text = await body.ReadToEndAsync();
            if (await cloud.Faults.Strike(context, "diveLogs")) return;
            var records = cloud.RecordsOf("");
            var token = $"{context.Request.Headers.Authorization}".Replace("Bearer ", "", StringComparison.Ordinal);
            var isAllowed = records.Find(Tokens, token.Split('/')[0])?.Body == token;
            if (isAllowed) records.Put(Dives, (string)JObject.Parse(text)["diveId"]!, text);
            cloud.Log($"diveLogs: {(isAllowed ? "answered" : "unknown token")}");
            await context.Answer("{}", isAllowed ? 200 : 401);
        });
    }
}
