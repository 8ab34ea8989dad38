/*
 * Answers function invocations over HTTP. The handler reads the body, lets the cloud's faults step
 * in and hands over to Call, which finds the caller by the signature, picks the function by name,
 * checks guests, size and user ids, and runs it. A Refusal becomes an error status with its type
 * in a header. Any other exception once the function's turn has come goes out like an answer,
 * marked by the X-Amz-Function-Error header.
 */
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

namespace Corvane.TestKit;

/// <summary>The cloud's functions, with the errors of the service before them.</summary>
public sealed class FunctionHost : CloudHost
{
    /// <summary>
    /// 6,291,456 bytes, for the payload and the answer alike; exactly that many still pass.
    /// </summary>
    private const int LongestPayload = 6 * 1024 * 1024;

    /// <summary>By what names functions are told for whom they work.</summary>
    private static readonly string[] UserIds = ["userid", "user_id", "identityid"];

    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud) => routes.MapPost("/2015-03-31/functions/{name}/invocations", async (HttpContext context, string name) =>
    {
        // The alias follows a colon, which may arrive as %3A.
        name = Uri.UnescapeDataString(name);
        using var body = new MemoryStream();
        await context.Request.Body.CopyToAsync(body);
        if (await cloud.Faults.Strike(context, name)) return;
        try
        {
            var answer = Call(context, cloud, name, body.ToArray());
            cloud.Log($"{name}: answered");
            await context.Answer(answer);
        }
        catch (Refusal refusal)
        {
            cloud.Log($"{name}: {refusal.Type}, {refusal.Message}");
            context.Response.Headers["x-amzn-ErrorType"] = refusal.Type;
            await context.Answer(new { refusal.Message }.ToJson(), refusal.Status);
        }
    });

    private string Call(HttpContext context, LocalCloud cloud, string name, byte[] body)
    {
        var caller = SignatureCheck.FindCaller(context.Request, body, cloud);
        // The last match wins, so a function later in the list takes the place of an earlier one
        // with the same name.
        var function = cloud.Functions.LastOrDefault(function => function.Names.Contains(name)) ?? throw new Refusal(404, "ResourceNotFoundException", $"Function not found: {name}");
        if (caller.Length == 0 && !function.IsForGuests) throw new Refusal(403, "AccessDeniedException", $"A guest is not authorized to perform: lambda:InvokeFunction on {name}");
        if (body.Length > LongestPayload)
            throw new Refusal(413, "RequestTooLargeException", $"{body.Length} byte payload is too large for the RequestResponse invocation type (limit {LongestPayload} bytes)");
        // From here on a failure counts as the function's own, even a payload that is not JSON;
        // only a Refusal passes on to the handler.
        try
        {
            var call = new FunctionCall(cloud, name, System.Text.Encoding.UTF8.GetString(body), caller) { LeavesOut = CloudFaults.LeavesOut(context) };
            // A guest has an empty identity, which no user id in a payload would match, so
            // functions for guests skip this.
            if (!function.IsForGuests) CheckUser(call);
            var answer = function.Answer(call);
            var text = answer as string ?? answer.ToJson();
            return System.Text.Encoding.UTF8.GetByteCount(text) <= LongestPayload
                ? text
                : Fail("Function.ResponseSizeTooLarge", $"Response payload size exceeded maximum allowed payload size ({LongestPayload} bytes).");
        }
        catch (Exception ex) when (ex is not Refusal)
        {
            cloud.Log($"{name} fails: {ex}");
            return Fail(ex.GetType().Name, ex.Message);
        }

        string Fail(string errorType, string errorMessage)
        {
            // The header has to be set before the handler sends the text, since headers are fixed
            // once a response has started.
            context.Response.Headers["X-Amz-Function-Error"] = "Unhandled";
            return new { errorType, errorMessage }.ToJson();
        }
    }

    /// <summary>Nobody works for another account than the one whose keys he has.</summary>
    private static void CheckUser(FunctionCall call)
    {
        // Only the top level of the payload counts, in any case of letters: "UserId" and "USER_ID"
        // are both checked. A null there differs from the identity and is refused too.
        foreach (var member in call.Json.Properties().Where(member => UserIds.Contains(member.Name.ToLowerInvariant())))
        {
            if ((string?)member.Value != call.IdentityId)
                throw new Refusal(403, "AccessDeniedException", $"Accounts are mixed up: the call is signed for {call.IdentityId} and asks for {member.Value}.");
        }
    }
}
