/*
 * Runs one websocket from the signed handshake to its end. Serve checks the caller, sets the
 * regular signs of life going and then takes one message at a time, which Answer acknowledges or
 * turns into the start or end of a subscription. Writes to the records arrive from outside this
 * loop, through a Teller, and so everything sent goes through Send, which lets out one message at
 * a time.
 */
using System.Net.WebSockets;
using System.Text;
using GraphQL;
using Microsoft.AspNetCore.Http;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>The cloud's end of one websocket, through which an installation hears of writes to status records.</summary>
internal sealed class StatusListener(HttpContext context, WebSocket socket, LocalCloud cloud, StatusRecords records)
{
    private static readonly TimeSpan BetweenSigns = TimeSpan.FromMinutes(1);
    /// <summary>
    /// Only told to the client, as 300000 milliseconds; nothing here measures it. It must stay
    /// longer than BetweenSigns, or a healthy line would look dead.
    /// </summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromMinutes(5);

    private readonly Dictionary<string, IDisposable> _subscriptions = [];
    /// <summary>
    /// Answers, signs of life and told writes can overlap, but a websocket allows only one send at
    /// a time.
    /// </summary>
    private readonly SemaphoreSlim _turn = new(1);
    /// <summary>
    /// While true, GiveSigns sends nothing, so the client meets a silent line that is still open.
    /// </summary>
    private bool _isStuck;

    public async Task Serve()
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted);
        try
        {
            // The handshake is signed over its own path and the fixed body "{}". Its headers come
            // as Base64 of a JSON object in the query.
            CheckCaller("/graphql/connect", Encoding.UTF8.GetString(Convert.FromBase64String(context.Request.Query["header"].ToString())).FromJson<JObject>(), "{}");
            // Not awaited, as it runs beside the reading loop until the finally block cancels its
            // token.
            _ = GiveSigns(end.Token);
            while (await Receive() is { } message) await Answer(message);
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", end.Token);
        }
        catch (Refusal refusal)
        {
            cloud.Log($"Realtime: {refusal.Type}, {refusal.Message}");
            await Send(new { payload = ErrorsOf(refusal), type = "connection_error" });
            await socket.CloseOutputAsync(WebSocketCloseStatus.PolicyViolation, refusal.Type, end.Token);
        }
        catch (Exception ex) when (ex is WebSocketException or OperationCanceledException or IOException)
        {
            cloud.Log($"Realtime: the line has broken, {ex.Message}");
        }
        finally
        {
            await end.CancelAsync();
            // The records outlive this socket, so a subscription left in place would go on being
            // told of writes.
            foreach (var subscription in _subscriptions.Values) subscription.Dispose();
        }
    }

    private static object ErrorsOf(Refusal refusal) => new { errors = new[] { new { errorType = refusal.Type, message = refusal.Message } } };

    private async Task Answer(JObject message)
    {
        var id = (string?)message["id"] ?? "";
        switch ((string?)message["type"])
        {
            case "connection_init":
                await Send(new { type = "connection_ack", payload = new { connectionTimeoutMs = (int)LongestSilence.TotalMilliseconds } });
                break;
            case "start":
                await Start(id, message["payload"] as JObject ?? []);
                break;
            case "stop":
                // An unknown id is no error: it is answered with "complete" as well.
                if (_subscriptions.Remove(id, out var subscription)) subscription.Dispose();
                await Send(new { id, type = "complete" });
                break;
            default:
                await Send(new { id, type = "error", payload = ErrorsOf(new Refusal(400, "UnsupportedOperation", "unknown not supported through the realtime channel")) });
                break;
        }
    }

    private async Task Start(string id, JObject payload)
    {
        // Set before the fault is awaited, so that no sign of life goes out while Strike is still
        // running. If it strikes, the flag stays set.
        _isStuck = true;
        if (await cloud.Faults.Strike(context, "Subscription")) return;
        _isStuck = false;
        try
        {
            var question = (string?)payload["data"] ?? "";
            // Each start is signed anew, over the text in "data" exactly as it came, so that text
            // must not be parsed and rewritten before the check.
            var result = await records.Ask(question, CheckCaller("/graphql", payload["extensions"]?["authorization"] as JObject, question));
            // There is a stream only for a subscription that was accepted. One for another
            // account's id, for example, has none, and its errors go back under the same id.
            if (result.Streams?.Values.FirstOrDefault() is not { } writes)
            {
                await Send(new { id, type = "error", payload = StatusRecords.ToAnswer(result) });
                return;
            }

            // Sent before subscribing, so that no data for this id can overtake the
            // acknowledgement.
            await Send(new { id, type = "start_ack" });
            _subscriptions[id] = writes.Subscribe(new Teller(write => _ = Send(new { id, type = "data", payload = StatusRecords.ToAnswer(write) }, mayBeCut: true)));
        }
        catch (Refusal refusal)
        {
            cloud.Log($"Realtime: {refusal.Type}, {refusal.Message}");
            await Send(new { id, type = "error", payload = ErrorsOf(refusal) });
        }
    }

    /// <summary>
    /// Gives the signer or throws a Refusal. The signature is checked as that of a POST, although
    /// the websocket itself was opened with GET.
    /// </summary>
    private string CheckCaller(string path, JObject? headers, string body)
        => SignatureCheck.FindCaller("POST", path, headers?.ToObject<Dictionary<string, string>>() ?? [], Encoding.UTF8.GetBytes(body), cloud);

    private async Task GiveSigns(CancellationToken end)
    {
        while (!end.IsCancellationRequested)
        {
            await Task.Delay(BetweenSigns, MachinePorts.Clock, end);
            if (!_isStuck) await Send(new { type = "ka" });
        }
    }

    private async Task<JObject?> Receive()
    {
        using var message = new MemoryStream();
        var piece = new byte[4096];
        while (true)
        {
            var received = await socket.ReceiveAsync(piece.AsMemory(), context.RequestAborted);
            if (received.MessageType == WebSocketMessageType.Close) return null;
            // A message may come in several pieces: one of 10000 bytes needs at least three reads.
            // It is decoded only when whole, since a piece can end in the middle of a character.
            message.Write(piece, 0, received.Count);
            if (received.EndOfMessage) return Encoding.UTF8.GetString(message.ToArray()).FromJson<JObject>();
        }
    }

    private async Task Send(object message, bool mayBeCut = false)
    {
        var text = Encoding.UTF8.GetBytes(message.ToJson());
        // Waits outside the try, so that a cancelled wait does not release a turn it never had.
        await _turn.WaitAsync(context.RequestAborted);
        try
        {
            // A staged cut strikes only messages that may be cut, which are the told writes. Of
            // 101 bytes 50 are sent, without the mark of the message's end, and then the
            // connection is aborted.
            var isCut = mayBeCut && context.Items[typeof(CloudFaults)] is CloudFaults.Cut;
            await socket.SendAsync(isCut ? text.AsMemory(0, text.Length / 2) : text, WebSocketMessageType.Text, endOfMessage: !isCut, context.RequestAborted);
            if (isCut) context.Abort();
        }
        finally
        {
            _turn.Release();
        }
    }

    private sealed class Teller(Action<ExecutionResult> tell) : IObserver<ExecutionResult>
    {
        public void OnNext(ExecutionResult value) => tell(value);

        public void OnCompleted()
        {
        }

        public void OnError(Exception error)
        {
        }
    }
}
