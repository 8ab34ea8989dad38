/*
 * Keeps the invocation requests that reach a local cloud, and sends them again through a plain
 * HttpClient. Pass stands at the cloud's door: it lets ordinary requests through, copying
 * invocations while IsRecording is on, and answers those with the Bare header itself. Repeat and
 * RepeatAtOnce send the kept requests through Ask, which sets that header, so they come back to
 * Pass. Repeat is lazy and sends nothing until its result is enumerated.
 */
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.TestKit;
using Microsoft.AspNetCore.Http;

namespace Corvane.Benchmarks;

/// <summary>What a sync has asked of the cloud, to be asked again by a bare client. It needs no keys for that, and finds no token old.</summary>
internal sealed class SyncTraffic : ICloudDoor
{
    /// <summary>
    /// The presence of this header counts, not its value. Pass looks for it before it records, so a
    /// repeated request isn't kept a second time, even with IsRecording on.
    /// </summary>
    private const string Bare = "x-bare";

    private readonly LocalCloud _cloud;
    private readonly string _identity;
    private readonly HttpClient _client = new();
    private readonly List<(string Path, byte[] Body)> _requests = [];

    public SyncTraffic(LocalCloud cloud, string identity)
    {
        (_cloud, _identity) = (cloud, identity);
        cloud.Door = this;
    }

    /// <summary>While it is on, requests are kept.</summary>
    public bool IsRecording { get; set; }

    public void Forget() => _requests.Clear();

    public async Task Pass(HttpContext context, Func<Task> enter)
    {
        // "/a/GetLogData/invocations" gives the name "GetLogData". Other paths, and a null one,
        // don't match and go straight on.
        if (context.Request.Path.Value?.Split('/') is not [.., var name, "invocations"])
        {
            await enter();
            return;
        }

        if (!context.Request.Headers.ContainsKey(Bare) && !IsRecording)
        {
            await enter();
            return;
        }

        using var body = new MemoryStream();
        await context.Request.Body.CopyToAsync(body);
        if (context.Request.Headers.ContainsKey(Bare))
        {
            // The name is still escaped in the path: "%3A" has to become ":" before it is
            // compared. Last throws if no function has the name.
            var function = _cloud.Functions.Last(function => function.Names.Contains(Uri.UnescapeDataString(name)));
            // GetBuffer gives the whole buffer, which may be longer than what was written, hence
            // the length.
            var call = new FunctionCall(_cloud, name, System.Text.Encoding.UTF8.GetString(body.GetBuffer(), 0, (int)body.Length), _identity);
            call.Records.ForgetTokens();
            await context.Response.WriteAsync(function.Answer(call) is var answer && answer is string text ? text : answer.ToJson());
            return;
        }

        lock (_requests) _requests.Add((context.Request.Path.Value, body.ToArray()));
        // The request's own stream has been read to its end, so what lies behind enter gets the
        // copy, from its start.
        body.Position = 0;
        context.Request.Body = body;
        await enter();
    }

    /// <summary>One after the other.</summary>
    public IEnumerable<object> Repeat() => _requests.Select(request => Ask(request.Path, request.Body).Result);

    /// <summary>All at once.</summary>
    public object[] RepeatAtOnce() => Task.WhenAll(_requests.Select(request => Task.Run(() => Ask(request.Path, request.Body)))).Result;

    private async Task<object> Ask(string path, byte[] body)
    {
        using var request = new HttpRequestMessage(HttpMethod.Post, new Uri(_cloud.Address, path)) { Content = new ByteArrayContent(body) };
        request.Headers.Add(Bare, "");
        using var answer = await _client.SendAsync(request);
        var text = await answer.EnsureSuccessStatusCode().Content.ReadAsStringAsync();
        // The part before "invocations", cut at the first ':' or '%': "GetLogData%3Alive" is read
        // as "GetLogData".
        return path.Split('/')[^2].Split(':', '%')[0] switch
        {
            "GetLogData" => text.FromJson<GetLogDataResponse>()!,
            "GetDiveLogDetailsByIDs" => text.FromJson<GetDiveLogDetailsByIDsResponse>()!,
            var name when name.Contains("MetaDataSince", StringComparison.Ordinal) => text.FromJson<SyncV3MetadataSinceResponse>()!,
            _ => text,
        };
    }
}
