/*
 * Serves the status records on one path, /graphql: POST answers a signed question or write, and
 * GET opens a websocket that a StatusListener serves until it ends. Both routes share the one
 * StatusRecords made when they are mapped, so a write by POST reaches those who subscribed over a
 * socket.
 */
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

namespace Corvane.TestKit;

/// <summary>
/// The status records: asked and written over HTTP, and listened to over a websocket. Faults strike "GraphQL", "Realtime", which
/// opens the websocket, and "Subscription", for which "no answer" and "cut" can be staged.
/// </summary>
public sealed class StatusHost : CloudHost
{
    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud)
    {
        var records = new StatusRecords(cloud);
        routes.MapPost("/graphql", async context =>
        {
            using var body = new MemoryStream();
            // The whole body is read first, because the signature is checked over the same bytes
            // that are then decoded as the question.
            await context.Request.Body.CopyToAsync(body);
            if (await cloud.Faults.Strike(context, "GraphQL")) return;
            try
            {
                var caller = SignatureCheck.FindCaller(context.Request, body.ToArray(), cloud);
                await context.Answer(StatusRecords.ToAnswer(await records.Ask(Encoding.UTF8.GetString(body.ToArray()), caller)).ToJson());
            }
            catch (Refusal refusal)
            {
                // A Refusal ends the call with its own status. Errors raised by the resolvers do
                // not come here: Ask returns them within its result.
                cloud.Log($"GraphQL: {refusal.Type}, {refusal.Message}");
                context.Response.Headers["x-amzn-ErrorType"] = refusal.Type;
                await context.Answer(new { errors = new[] { new { errorType = refusal.Type, message = refusal.Message } } }.ToJson(), refusal.Status);
            }
        });
        routes.MapGet("/graphql", async context =>
        {
            if (await cloud.Faults.Strike(context, "Realtime")) return;
            if (!context.WebSockets.IsWebSocketRequest)
            {
                await context.Answer("", StatusCodes.Status400BadRequest);
                return;
            }

            using var socket = await context.WebSockets.AcceptWebSocketAsync("graphql-ws");
            await new StatusListener(context, socket, cloud, records).Serve();
        });
    }
}
