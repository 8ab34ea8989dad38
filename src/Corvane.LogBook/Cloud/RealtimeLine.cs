using System.Net.WebSockets;
using System.Text;

namespace Corvane.LogBook.Cloud;

/// <summary>One websocket to the status records, from its opening to its end.</summary>
internal sealed class RealtimeLine(string protocol, int pieceSize) : IDisposable
{
    private const int LongestMessage = 1024 * 1024;
    private static readonly TimeSpan LongestOpening = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan LongestClosing = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan BetweenLooks = TimeSpan.FromSeconds(10);

    private readonly ClientWebSocket _socket = new();
    private readonly CancellationTokenSource _end = new();
    private readonly Lock _gate = new();
    private Task _sent = Task.CompletedTask;
    private Task _received = Task.CompletedTask;
    private Task? _closing;
    private long _lastHeard;
    private bool _isOpen;

    public WebSocketState State => _socket.State;

    private static long Now => MachinePorts.Clock.GetUtcNow().UtcTicks;

    /// <summary>We have ended it ourselves: what still comes, or fails, is of no interest.</summary>
    public bool IsEnding { get; private set; }

    /// <summary>How long nothing may come until the line is taken for dead. The server says how long when it takes the line.</summary>
    public TimeSpan LongestSilence { get; set; } = TimeSpan.FromMinutes(5);

    /// <param name="begun">It is on its way.</param>
    /// <exception cref="Exception">It cannot be opened.</exception>
    public async Task Open(string url, Action begun)
    {
        using var late = new CancellationTokenSource(LongestOpening, MachinePorts.Clock);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(late.Token, _end.Token);
        _socket.Options.AddSubProtocol(protocol);
        var opening = _socket.ConnectAsync(new Uri(url), Web.ClientForKeys, end.Token);
        begun();
        await opening.ConfigureAwait(false);
        Volatile.Write(ref _lastHeard, Now);
        _isOpen = true;
    }

    /// <summary>Messages go out in the order in which they were given.</summary>
    public Task Send(string message)
    {
        lock (_gate) return _sent = SendAfter(_sent, message);
    }

    /// <summary>Ends when the server closes the line or has been silent for too long.</summary>
    /// <param name="hear">Gets whole messages.</param>
    /// <exception cref="Exception">The line is broken.</exception>
    public async Task Listen(Action<string> hear)
    {
        _received = Receive(hear);
        await (await Task.WhenAny(_received, WaitForSilence()).ConfigureAwait(false)).ConfigureAwait(false);
    }

    /// <summary>Takes leave of the server, but does not wait for it for long.</summary>
    public Task Close(string reason)
    {
        lock (_gate) return _closing ??= TakeLeave(reason);
    }

    /// <summary>Whether this line was open and nobody has been told of its end. Says so once.</summary>
    public bool TakeEnd() => Interlocked.Exchange(ref _isOpen, false);

    public void Dispose()
    {
        IsEnding = true;
        _end.Cancel();
        _socket.Dispose();
    }

    private async Task SendAfter(Task former, string message)
    {
        await former.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ForceYielding);
        await _socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, endOfMessage: true, _end.Token).ConfigureAwait(false);
    }

    private async Task Receive(Action<string> hear)
    {
        using var message = new MemoryStream();
        var piece = new byte[pieceSize];
        while (true)
        {
            var received = await _socket.ReceiveAsync(piece.AsMemory(), _end.Token).ConfigureAwait(false);
            if (received.MessageType == WebSocketMessageType.Close) return;
            Volatile.Write(ref _lastHeard, Now);
            message.Write(piece, 0, received.Count);
            if (message.Length > LongestMessage) throw new InvalidDataException("The server's message is too long.");
            if (!received.EndOfMessage) continue;
            if (!IsEnding) hear(Encoding.UTF8.GetString(message.GetBuffer(), 0, (int)message.Length));
            message.SetLength(0);
        }
    }

    /// <summary>Looks at the clock, which goes on while the machine sleeps; a timer for the whole time would not.</summary>
    private async Task WaitForSilence()
    {
        while (Now - Volatile.Read(ref _lastHeard) < LongestSilence.Ticks)
            await Task.Delay(BetweenLooks, MachinePorts.Clock, _end.Token).ConfigureAwait(false);
    }

    private async Task TakeLeave(string reason)
    {
        IsEnding = true;
        using var late = new CancellationTokenSource(LongestClosing, MachinePorts.Clock);
        try
        {
            if (State is not (WebSocketState.Open or WebSocketState.CloseReceived)) return;
            await _socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, reason, late.Token).ConfigureAwait(false);
            // Its answer.
            await _received.WaitAsync(late.Token).ConfigureAwait(false);
        }
        finally
        {
            Dispose();
        }
    }
}
