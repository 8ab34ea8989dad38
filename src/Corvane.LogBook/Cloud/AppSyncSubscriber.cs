/*
 * Keeps a realtime GraphQL connection over a web socket and tells subscribers what arrives on it.
 * Connect replaces the present RealtimeLine by a new one, opens it, starts Listen and sends
 * connection_init; Subscribe and UnSubscribe then send start and stop messages under the same id.
 * Listen hands each message to HandleMessage, which raises an event by its type. The lock _gate
 * guards the exchange of the line against Dispose, and _telling keeps reports of the state in
 * order. Subscribers are called through Call, which catches their exceptions.
 */
using System.Globalization;
using System.Net.WebSockets;
using System.Text.RegularExpressions;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Cloud;

/// <inheritdoc/>
internal sealed partial class AppSyncSubscriber : IAppSyncSubscriber
{
    public const string GRAPHQL_SUB_PROTOCOL = "graphql-ws";
    /// <summary>
    /// Made up here in the shape of a server message, so that a lost connection takes the same way
    /// through HandleMessage as a received one.
    /// </summary>
    public const string LOST_CONNECTION_ERROR = """{"type":"_lostconnection", "msg":"abrupt disconnect" }""";

    private readonly Lock _gate = new();
    private readonly Lock _telling = new();
    private RealtimeLine _line;
    private WebSocketState _toldState;
    private bool _isDisposed;

    /// <param name="apiUrl">That of the status records, which ends in "/graphql".</param>
    public AppSyncSubscriber(string apiUrl)
    {
        ApiUrl = apiUrl;
        Host = apiUrl.Replace("https://", "", StringComparison.Ordinal).Replace("/graphql", "", StringComparison.Ordinal);
        // The realtime address differs from the API's in scheme and host name, while Host keeps
        // the name of the API.
        RealtimeUrl = apiUrl
            .Replace("https", "wss", StringComparison.Ordinal)
            .Replace("http", "ws", StringComparison.Ordinal)
            .Replace("appsync-api", "appsync-realtime-api", StringComparison.Ordinal);
        // There is a line from the start, so the state can be read and Dispose called before
        // Connect.
        _line = NewLine();
    }

    public event Action? onSocketConnect;
    public event Action? onSocketDisconnect;
    public event Action<WebSocketState>? onWebSocketStateChange;
    public event Action<Exception>? onException;
    public event Action<string>? onConnectionError;
    public event Action<string>? onConnectionAcknowledge;
    public event Action<string>? onKeepAlive;
    public event Action<string>? onMessage;
    public event Action<string>? onUnknown;
    public event Action<string>? onStartAcknowledge;
    public event Action<string>? onData;
    public event Action<string>? onError;
    public event Action<string>? onComplete;

    public string ApiUrl { get; set; }

    public string RealtimeUrl { get; set; }

    public string Host { get; }

    public int RcvByteArraySize => 2048;

    public WebSocketState SocketState => _line.State;

    /// <summary>Gets what is received. Nobody does at first.</summary>
    public Action<string>? Logger { get; set; }

    /// <summary>
    /// Id and payload are left out when empty: "stop" with id "A1" gives {"type":"stop","id":"A1"}.
    /// Nothing is escaped, so the payload must be finished JSON.
    /// </summary>
    public static string CreateAppSyncMessage(string type, string id = "", string payloadJson = "")
        => $$"""{"type":"{{type}}"{{(id.Length > 0 ? $",\"id\":\"{id}\"" : "")}}{{(payloadJson.Length > 0 ? $",\"payload\": {payloadJson}" : "")}}}""";

    public void ConnectAuthorizationHeader(string authorizationJsonHeaderBase64, Action handshakeCompleteCallback, Action<Exception> connectionExceptionCallback)
        => Task.Run(() => Connect($"{RealtimeUrl}?header={authorizationJsonHeaderBase64}&payload=e30=", handshakeCompleteCallback, connectionExceptionCallback));

    public async Task Connect(string url, Action handshakeCompleteCallback, Action<Exception> connectionExceptionCallback)
    {
        var line = NewLine();
        RealtimeLine former;
        lock (_gate)
        {
            (former, _line) = (_line, line);
            // If Dispose came first, it saw only the former line, so the new one has to be
            // disposed here.
            if (_isDisposed) line.Dispose();
        }

        former.Dispose();
        TellEnd(former);
        try
        {
            await line.Open(url, TellState).ConfigureAwait(false);
        }
        catch (Exception ex)
        {
            // A failure to open goes to the callback of this call, not to onException, and the
            // handshake callback is not called.
            line.Dispose();
            TellState();
            Call(() => connectionExceptionCallback(ex));
            return;
        }

        TellState();
        // Reading starts before connection_init is sent, so that the answer finds a listener. It
        // runs on by itself until the line ends.
        _ = Listen(line);
        Raise(onSocketConnect);
        await Send(line, CreateAppSyncMessage("connection_init")).ConfigureAwait(false);
        // This does not wait for the server's acknowledgement, which is told by
        // onConnectionAcknowledge. It also runs when sending failed, because Send reports failures
        // instead of throwing.
        Call(handshakeCompleteCallback);
    }

    /// <summary>A failure goes to <see cref="onException"/>.</summary>
    public Task Send(string json) => Send(_line, json);

    /// <summary>
    /// Returns before the message is sent. The caller needs the id to call UnSubscribe later.
    /// </summary>
    public string Subscribe(string graphQlJson)
    {
        var id = Guid.NewGuid().ToString("D").ToUpperInvariant();
        _ = Send(CreateAppSyncMessage("start", id, graphQlJson));
        return id;
    }

    public void UnSubscribe(string subscribeId) => _ = Send(CreateAppSyncMessage("stop", subscribeId));

    public void CloseSocket(string reason) => _ = Close(_line, reason);

    public void HandleMessage(string msg) => HandleMessage(_line, msg);

    public void Dispose()
    {
        // Under the lock, Connect either sees the flag or has already put its line in place to be
        // disposed here.
        lock (_gate)
        {
            _isDisposed = true;
            _line.Dispose();
        }
    }

    private RealtimeLine NewLine() => new(GRAPHQL_SUB_PROTOCOL, RcvByteArraySize);

    private async Task Listen(RealtimeLine line)
    {
        try
        {
            await line.Listen(message => HandleMessage(line, message)).ConfigureAwait(false);
        }
        catch (Exception ex)
        {
            if (!line.IsEnding) Raise(onException, ex);
        }

        TellState();
        // An end that was not begun on this side is passed on like a message. Closing comes after
        // it, and the disconnect is told last.
        if (!line.IsEnding) HandleMessage(line, line.State == WebSocketState.Aborted ? "" : LOST_CONNECTION_ERROR);
        await Close(line, "").ConfigureAwait(false);
        TellEnd(line);
    }

    private void HandleMessage(RealtimeLine line, string message)
    {
        Logger?.Invoke("Subscriber.Rcv: " + message);
        var type = Utils.GetValueFromJson(message, "type");
        switch (type)
        {
            // The server names the longest silence in milliseconds: 300000 becomes five minutes.
            // If the number is missing, zero or too large for an int, the case does not match and
            // the limit stays as it was; the message is still raised below.
            case "connection_ack" when int.TryParse(ConnectionTimeout().Match(message).Groups[1].Value, CultureInfo.InvariantCulture, out var longest) && longest > 0:
                line.LongestSilence = TimeSpan.FromMilliseconds(longest);
                break;
            case "connection_error":
                // The closing is not awaited, so subscribers hear of the error without waiting for
                // it.
                _ = Close(line, "AWS Connection Error");
                break;
            case "_lostconnection":
                _ = Close(line, "Lost Connetion");
                break;
        }

        // Each message goes to onMessage first, then to the one event for its type.
        Raise(onMessage, message);
        Raise(type switch
        {
            "connection_ack" => onConnectionAcknowledge,
            "connection_error" or "_lostconnection" => onConnectionError,
            "ka" => onKeepAlive,
            "start_ack" => onStartAcknowledge,
            "data" => onData,
            "error" => onError,
            "complete" => onComplete,
            _ => onUnknown,
        }, message);
    }

    private async Task Send(RealtimeLine line, string json)
    {
        try
        {
            await line.Send(json).ConfigureAwait(false);
        }
        catch (OperationCanceledException) when (line.IsEnding)
        {
            // The line is being closed here, and nobody needs what was still to be said.
        }
        catch (Exception ex)
        {
            Raise(onException, ex);
        }
    }

    private async Task Close(RealtimeLine line, string reason)
    {
        try
        {
            await line.Close(reason).ConfigureAwait(false);
        }
        catch (Exception ex)
        {
            // It has ended all the same.
            Logger?.Invoke($"CloseSocket: {reason}: {ex.Message}");
        }

        TellState();
    }

    private void TellEnd(RealtimeLine line)
    {
        // Both Connect, for a replaced line, and Listen, for one that ended, come here; TakeEnd
        // decides whether the end is still to be told. After Dispose nothing is told.
        if (line.TakeEnd() && !_isDisposed) Raise(onSocketDisconnect);
    }

    /// <summary>Makes sure that the last state which subscribers hear of is the present one.</summary>
    private void TellState()
    {
        lock (_telling)
        {
            // The state is read again after each report, since it may change while subscribers
            // run. States that pass in the meantime may be skipped, but not the last one.
            while (SocketState != _toldState)
            {
                _toldState = SocketState;
                Raise(onWebSocketStateChange, _toldState);
            }
        }
    }

    private void Raise(Action? subscribers)
    {
        foreach (var subscriber in Delegate.EnumerateInvocationList(subscribers)) Call(subscriber);
    }

    private void Raise<T>(Action<T>? subscribers, T told)
    {
        // An exception as the argument marks the call as a report of failure, which Call needs to
        // know.
        foreach (var subscriber in Delegate.EnumerateInvocationList(subscribers)) Call(() => subscriber(told), isFailure: told is Exception);
    }

    /// <summary>A subscriber that fails does not keep the others from being called.</summary>
    private void Call(Action subscriber, bool isFailure = false)
    {
        try
        {
            subscriber();
        }
        catch (Exception ex)
        {
            // When a subscriber of onException itself fails, that is only logged. Raising
            // onException again would call the same subscriber without end.
            if (isFailure) LogManager.Trace($"Who was told of a failure of the realtime connection failed too: {ex}", LogManager.LOGLEVEL.ERROR);
            else Raise(onException, ex);
        }
    }

    [GeneratedRegex("\"connectionTimeoutMs\"\\s*:\\s*(\\d+)")]
    private static partial Regex ConnectionTimeout();
}
