/*
 * Answers a request with a text, setting status and content type first because they can't change
 * once the body has begun.
 */
using Microsoft.AspNetCore.Http;

namespace Corvane.TestKit;

internal static class HttpAnswers
{
    public static Task Answer(this HttpContext context, string text, int status = 200, string contentType = "application/json")
    {
        context.Response.StatusCode = status;
        context.Response.ContentType = contentType;
        return context.Response.WriteAsync(text);
    }
}
