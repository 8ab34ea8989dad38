/*
 * Writes answers through CloudFaults.Write, text after it is turned into UTF-8.
 */
using System.Text;
using Microsoft.AspNetCore.Http;

namespace Corvane.TestKit;

internal static class HttpAnswers
{
    public static Task Answer(this HttpContext context, string text, int status = 200, string contentType = "application/json")
        => context.Answer(Encoding.UTF8.GetBytes(text), status, contentType);

    public static Task Answer(this HttpContext context, byte[] body, int status = 200, string contentType = "application/octet-stream")
    {
        // Status and content type come first, because they can't change once the body is on its
        // way.
        context.Response.StatusCode = status;
        context.Response.ContentType = contentType;
        return CloudFaults.Write(context, body);
    }
}
