/*
 * Keeps objects as JSON records in the cloud's own records, with their content type beside the
 * bytes. A request is read whole, may be struck by a fault, has its signature checked, and then
 * stores or finds its object. A Refusal on the way becomes an XML error with its status.
 */
using System.Security.Cryptography;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

namespace Corvane.TestKit;

/// <summary>The object storage: whatever is put there is got back by its key.</summary>
public sealed class ObjectHost : CloudHost
{
    private const string Kind = "objects";

    /// <summary>
    /// The key takes the rest of the path, slashes included: "a/b.txt" below the bucket is one key.
    /// </summary>
    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud)
        => routes.MapMethods($"/{LocalCloud.Bucket}/{{**key}}", ["GET", "PUT"], async (HttpContext context, string key) =>
        {
            // LocalCloud has already set the id under the name that the other services use; here
            // it moves to the storage's own.
            context.Response.Headers["x-amz-request-id"] = context.Response.Headers["x-amzn-RequestId"];
            context.Response.Headers.Remove("x-amzn-RequestId");
            using var body = new MemoryStream();
            // The signature check needs the bytes, and a PUT stores the same ones afterwards.
            await context.Request.Body.CopyToAsync(body);
            var operation = context.Request.Method == "PUT" ? "PutObject" : "GetObject";
            if (await cloud.Faults.Strike(context, operation)) return;
            try
            {
                // Called for its Refusal alone: the identity isn't used, since all callers share
                // one set of objects.
                SignatureCheck.FindCaller(context.Request, body.ToArray(), cloud);
                var records = cloud.RecordsOf("");
                if (operation == "PutObject") records.Put(Kind, key, new StoredObject(context.Request.ContentType ?? "", body.ToArray()));
                // A PUT reads back what it has just stored, so both operations take the ETag from
                // the stored bytes.
                var stored = records.Find(Kind, key)?.Body.FromJson<StoredObject>() ?? throw new Refusal(404, "NoSuchKey", "The specified key does not exist.");
                context.Response.Headers.ETag = $"\"{Convert.ToHexStringLower(MD5.HashData(stored.Content))}\"";
                await context.Answer(operation == "PutObject" ? [] : stored.Content, contentType: stored.ContentType);
                cloud.Log($"{operation} {key}: answered");
            }
            catch (Refusal refusal)
            {
                cloud.Log($"{operation} {key}: {refusal.Type}, {refusal.Message}");
                await context.Answer($"<Error><Code>{refusal.Type}</Code><Message>{refusal.Message}</Message></Error>", refusal.Status, "application/xml");
            }
        });

    private sealed record StoredObject(string ContentType, byte[] Content);
}
