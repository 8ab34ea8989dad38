using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>The usage service: keeps what it is told, and lists each event in the cloud's log.</summary>
public sealed class UsageHost : CloudHost
{
    /// <summary>The kind of record in which the cloud keeps the payloads.</summary>
    public const string Kind = "usage";

    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud) => routes.MapPost("/usage/mp/collect", async context =>
    {
        using var reader = new StreamReader(context.Request.Body);
        var payload = await reader.ReadToEndAsync();
        if (await cloud.Faults.Strike(context, "Usage")) return;
        var records = cloud.RecordsOf("");
        records.Put(Kind, $"{records.All(Kind).Count:D6}", payload);
        foreach (var told in payload.FromJson<JObject>()!["events"]!) cloud.Log($"Usage: {told["name"]} {told["params"]!.ToJson()}");
        context.Response.StatusCode = StatusCodes.Status204NoContent;
    });
}
