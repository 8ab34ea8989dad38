/*
 * Sends a whole log book through SyncCloudService to a small web server in the same process, which
 * accepts any post. During the first send the server keeps the path and body of each request, and
 * the floor later posts exactly these again after preparing the samples in parallel. The order
 * matters: one Send must fill the queue, then the clean-up turns recording off, and only then may
 * PrepareAndPost run. The log book, the service and the server are shared by all rounds.
 */
using System.Collections.Concurrent;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Logging;

namespace Corvane.Benchmarks;

/// <summary>
/// 1,000 dives of an hour out of a log book to a cloud that only takes them in, against decoding, writing and compressing their
/// samples on all cores, then posting the same bodies with a bare client.
/// </summary>
internal sealed class SendDivesMeasure
{
    private const int Count = 1_000;

    private readonly TemporaryFolder _folder = new();
    private readonly DataService _logBook;
    private readonly IReadOnlyList<DiveLog> _dives;
    private readonly SyncV3Metadata[] _metadata;
    private readonly SyncCloudService _service;
    private readonly HttpClient _client = new();
    /// <summary>
    /// A concurrent queue, since the server may handle several requests at the same time.
    /// </summary>
    private readonly ConcurrentQueue<(string Path, byte[] Body)> _bodies = new();
    private readonly Uri _address;
    /// <summary>
    /// True only until the clean-up after the first send. If it stayed on, later sends and the
    /// floor's own posts would lengthen the queue, and the floor would grow from round to round.
    /// </summary>
    private bool _keepsBodies = true;

    private SendDivesMeasure()
    {
        _logBook = LogBookFile.Open(_folder.File("dives.db"));
        _logBook.UpsertLogDataAsync([.. SampleDives.Daily(Count)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]).Wait();
        _dives = _logBook.GetDiveLogsAsync(_logBook.GetAllIdsAsync().Result).Result.Dives;
        _metadata = [.. _dives.Select(dive => new SyncV3Metadata { Id = dive.DiveID, LastModifiedDevice = "boat", CreatedDevice = "boat" })];

        // The test kit has none.
        Web.UseHandler(null);
        // The server must be listening first, because its address with the port goes into the
        // service.
        _address = StartCloud();
        var account = new UserAccount("ines", new("ines") { IdentityId = "identity", AuthWebToken = "token" }) { TemporaryCredentials = new("key", "secret", "session", DateTime.MaxValue) };
        _service = new(new(new() { Functions = _address }), new(account));
    }

    public static Measure Create()
    {
        LogManager.Sink = (_, _) => { };
        var measure = new SendDivesMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => measure._folder.Dispose();
        return new("send-dives", measure.Send, measure.PrepareAndPost, CleanUp: () => measure._keepsBodies = false);
    }

    private void Send()
    {
        // The service gets only the metadata up front and fetches the dives themselves through
        // GetDiveToSend, so reading the log book counts as part of the work.
        var result = _service.SetDiveLogsAsync(null, _metadata, _logBook.GetDiveToSend).Result;
        if (result.ErrorCode != 0) throw new InvalidOperationException(result.FailureMessage);
    }

    private void PrepareAndPost()
    {
        // The compressed texts are thrown away, since the posts below use the recorded bodies;
        // this line only costs the time of making them.
        Parallel.ForEach(_dives, dive => _logBook.GetDiveLogRecordsWithRaw(dive.DiveID).ToJson().ToCompressedString());
        foreach (var (path, body) in _bodies)
        {
            // The recorded path begins with a slash and so replaces the path of the address, while
            // host and port stay.
            using var answer = _client.PostAsync(new Uri(_address, path), new ByteArrayContent(body)).Result;
            _ = answer.EnsureSuccessStatusCode().Content.ReadAsStringAsync().Result;
        }
    }

    private Uri StartCloud()
    {
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        var web = builder.Build();
        // Port 0 lets the system choose a free one.
        web.Urls.Add("http://127.0.0.1:0");
        web.MapPost("{*path}", async (HttpContext context) =>
        {
            using var body = new MemoryStream();
            // The body is read to its end before the answer, so a send includes the full transfer
            // even when nothing is kept.
            await context.Request.Body.CopyToAsync(body);
            if (_keepsBodies) _bodies.Enqueue((context.Request.Path, body.ToArray()));
            context.Response.Headers["x-amzn-RequestId"] = "1";
            // The same answer for each request; its error code of 0 is what lets Send pass.
            await context.Response.WriteAsync("""{"ErrorCode":0,"Token":"next","ServerUpdateTime":"2026-05-03T12:00:00Z"}""");
        });
        web.StartAsync().Wait();
        // Urls holds the port really chosen only once the server has started, hence the wait
        // before it.
        return new(web.Urls.Single() + "/");
    }
}
