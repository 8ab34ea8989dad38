namespace Corvane.DeviceProtocol;

/// <summary>
/// Keeps a connector running as long as there is something to say to it. Lines are written one after the other, and
/// whoever has one to write never waits for a connector that doesn't read.
/// </summary>
internal sealed class ConnectorRunner(Func<IConnectorProcess> start) : IAsyncDisposable
{
    private static readonly TimeSpan TimeToEnd = TimeSpan.FromSeconds(1);

    private readonly Lock _lock = new();
    private Task _lastWrite = Task.CompletedTask;
    private IConnectorProcess? _connector;
    private bool _isDisposed;

    /// <summary>The connector's lines, one after the other.</summary>
    public event Action<string>? LineArrived;

    /// <summary>A connector has ended, and what it hasn't answered yet stays unanswered.</summary>
    public event Action<IConnectorProcess>? Ended;

    public bool IsRunning => _connector is not null;

    /// <summary>How many lines the present connector has said. A new one needs its time before the first.</summary>
    public int LinesHeard { get; private set; }

    /// <summary>Ends when the connector has room for the line; fails when there is no connector.</summary>
    /// <param name="reply">The answer to come.</param>
    public async Task Write(string line, Reply reply)
    {
        var write = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        await Interlocked.Exchange(ref _lastWrite, write.Task).ConfigureAwait(false);
        try
        {
            var connector = TryGiveTo(reply) ?? await Task.Run(() => StartFor(reply)).ConfigureAwait(false);
            await connector.Write(line).ConfigureAwait(false);
        }
        finally
        {
            write.SetResult();
        }
    }

    /// <summary>Lines that still wait are written first, if the connector takes them.</summary>
    public async ValueTask DisposeAsync()
    {
        using var patience = new CancellationTokenSource(TimeToEnd, MachinePorts.Clock);
        await _lastWrite.WaitAsync(patience.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        lock (_lock) _isDisposed = true;
        if (_connector is { } connector) await connector.End(patience.Token);
    }

    /// <summary>Ends the present connector for good. The next line starts another.</summary>
    public Task GiveUp() => _connector is { } connector ? EndInTime(connector) : Task.CompletedTask;

    private IConnectorProcess? TryGiveTo(Reply reply)
    {
        lock (_lock) return reply.Connector = _connector;
    }

    private IConnectorProcess StartFor(Reply reply)
    {
        lock (_lock)
        {
            ObjectDisposedException.ThrowIf(_isDisposed, this);
            var connector = start();
            LinesHeard = 0;
            _ = Task.Factory.StartNew(() => ReadLines(connector), CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
            return reply.Connector = _connector = connector;
        }
    }

    private void ReadLines(IConnectorProcess connector)
    {
        try
        {
            while (connector.Read() is { } line)
            {
                LinesHeard++;
                LineArrived.Raise(line);
            }
        }
        catch (IOException ex)
        {
            LogManager.Trace($"The connector can't be heard any more: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }

        // No other connector begins before everybody has heard of this one's end.
        lock (_lock)
        {
            _connector = null;
            LinesHeard = 0;
            Ended.Raise(connector);
        }

        _ = EndInTime(connector);
    }

    private static async Task EndInTime(IConnectorProcess connector)
    {
        using var patience = new CancellationTokenSource(TimeToEnd, MachinePorts.Clock);
        await connector.End(patience.Token);
    }
}
