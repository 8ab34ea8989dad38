/*
 * Hands out temporary keys at the root address, in two protocols told apart by the content type.
 * JSON requests serve guests, who get an identity and then keys; a form exchanges a web token for
 * keys of the identity behind it, and is answered in XML. Both ways let the cloud's faults strike
 * before any work, and turn a Refusal into a log line and an error in their own format. The keys
 * come from the cloud's Keys, where SignatureCheck looks them up again.
 */
using System.Globalization;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>Gives keys: to guests, and to whoever has the web token of a sign-in. Nothing of this is signed.</summary>
public sealed class IdentityHost : CloudHost
{
    private static readonly TimeSpan GuestKeysLast = TimeSpan.FromHours(1);

    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud) => routes.MapPost("/", async context =>
    {
        if (context.Request.HasFormContentType)
        {
            var form = await context.Request.ReadFormAsync();
            await AnswerXml(context, cloud, form);
            return;
        }

        using var reader = new StreamReader(context.Request.Body);
        var question = (await reader.ReadToEndAsync()).FromJson<JObject>()!;
        // The operation follows the last dot: "Service.GetId" gives "GetId". Without the header it
        // is empty, and AnswerGuest refuses it as unknown.
        var operation = context.Request.Headers["X-Amz-Target"].ToString().Split('.').Last();
        // True means that the request is finished here. Asking before AnswerGuest keeps a struck
        // call from issuing keys.
        if (await cloud.Faults.Strike(context, operation)) return;
        try
        {
            // The answer is complete before anything is written, so a Refusal from here can still
            // set its own status.
            var answer = AnswerGuest(operation, question, cloud).ToJson();
            cloud.Log($"{operation}: answered");
            await context.Answer(answer, contentType: "application/x-amz-json-1.1");
        }
        catch (Refusal refusal)
        {
            cloud.Log($"{operation}: {refusal.Type}, {refusal.Message}");
            await context.Answer(new { __type = refusal.Type, message = refusal.Message }.ToJson(), refusal.Status, "application/x-amz-json-1.1");
        }
    });

    private static object AnswerGuest(string operation, JObject question, LocalCloud cloud)
    {
        switch (operation)
        {
            case "GetId":
                // A request that names no pool gives null, which is refused like a wrong one.
                if ((string?)question["IdentityPoolId"] != cloud.Deployment.IdentityPool)
                    throw new Refusal(400, "ResourceNotFoundException", $"IdentityPool '{question["IdentityPoolId"]}' not found.");
                return new { IdentityId = cloud.NewIdentity() };
            case "GetCredentialsForIdentity":
                // The empty identity marks these keys as a guest's, and FindCaller gives it back
                // for them. The IdentityId in the question is merely repeated in the answer.
                var keys = cloud.Keys.Issue("", GuestKeysLast);
                // Here the expiration is a number of seconds since 1970, so an hour after that
                // start is 3600; AnswerXml writes a date instead.
                return new
                {
                    IdentityId = (string?)question["IdentityId"],
                    Credentials = new
                    {
                        keys.AccessKeyId,
                        keys.SecretKey,
                        keys.SessionToken,
                        Expiration = (keys.Expiration - DateTime.UnixEpoch).TotalSeconds,
                    },
                };
            default:
                throw new Refusal(400, "UnknownOperationException", $"\"{operation}\" is not known.");
        }
    }

    private static async Task AnswerXml(HttpContext context, LocalCloud cloud, IFormCollection form)
    {
        const string Namespace = "https://sts.amazonaws.com/doc/2011-06-15/";
        var action = form["Action"].ToString();
        if (await cloud.Faults.Strike(context, action)) return;
        try
        {
            // The first check that fails decides the error: the action, then the role, then the
            // token.
            if (action != "AssumeRoleWithWebIdentity") throw new Refusal(400, "InvalidAction", $"Could not find operation {action}");
            if (form["RoleArn"] != cloud.Deployment.Role) throw new Refusal(403, "AccessDenied", "Not authorized to perform sts:AssumeRoleWithWebIdentity");
            var identity = cloud.Keys.FindIdentity(form["WebIdentityToken"].ToString())
                ?? throw new Refusal(400, "ExpiredTokenException", "Token expired or withdrawn.");
            // "900" gives keys for 15 minutes; a missing or unreadable number gives the same hour
            // as for guests.
            var wanted = int.TryParse(form["DurationSeconds"], CultureInfo.InvariantCulture, out var seconds) ? TimeSpan.FromSeconds(seconds) : GuestKeysLast;
            var keys = cloud.Keys.Issue(identity, wanted);
            cloud.Log($"{action}: answered");
            await context.Answer(
                $"""
                <AssumeRoleWithWebIdentityResponse xmlns="{Namespace}">
                  <AssumeRoleWithWebIdentityResult>
                    <SubjectFromWebIdentityToken>{identity}</SubjectFromWebIdentityToken>
                    <AssumedRoleUser>
                      <Arn>{form["RoleArn"]}/{form["RoleSessionName"]}</Arn>
                      <AssumedRoleId>AROALOCAL:{form["RoleSessionName"]}</AssumedRoleId>
                    </AssumedRoleUser>
                    <Credentials>
                      <SessionToken>{keys.SessionToken}</SessionToken>
                      <SecretAccessKey>{keys.SecretKey}</SecretAccessKey>
                      <Expiration>{keys.Expiration:yyyy-MM-dd'T'HH:mm:ss'Z'}</Expiration>
                      <AccessKeyId>{keys.AccessKeyId}</AccessKeyId>
                    </Credentials>
                  </AssumeRoleWithWebIdentityResult>
                </AssumeRoleWithWebIdentityResponse>
                """,
                contentType: "text/xml");
        }
        catch (Refusal refusal)
        {
            cloud.Log($"{action}: {refusal.Type}, {refusal.Message}");
            // A caller of this protocol reads XML, so errors keep to it as well. Sender says that
            // the request is to blame, whatever the Refusal.
            await context.Answer(
                $"""
                <ErrorResponse xmlns="{Namespace}"><Error><Type>Sender</Type><Code>{refusal.Type}</Code><Message>{refusal.Message}</Message></Error></ErrorResponse>
                """,
                refusal.Status,
                "text/xml");
        }
    }
}
