using System.Threading.Channels;

namespace Corvane.DeviceProtocol;

/// <summary>
/// Keeps a connector running as long as there is something to say to it. The lines to it are written one after the
/// other, and a connector that doesn't read holds up only them.
/// </summary>
internal sealed class ConnectorRunner : IAsyncDisposable
{
    private static readonly TimeSpan TimeToEnd = TimeSpan.FromSeconds(1);

    private readonly Func<IConnectorProcess> _start;
    private readonly Channel<(string Line, Reply Reply)> _lines = Channel.CreateUnbounded<(string, Reply)>();
    private readonly Task _writing;
    private readonly Lock _lock = new();
    private IConnectorProcess? _connector;
    private bool _isDisposed;

    public ConnectorRunner(Func<IConnectorProcess> start)
    {
        _start = start;
        _writing = Task.Run(WriteLines);
    }

    /// <summary>The connector's lines, one after the other.</summary>
    public event Action<string>? LineArrived;

    /// <summary>What this connector has not answered yet, nobody will.</summary>
    public event Action<IConnectorProcess>? Ended;

    /// <summary>A command, with its answer to come, could not be given to a connector.</summary>
    public event Action<string, Reply, Exception>? WriteFailed;

    public bool IsRunning => _connector is not null;

    public void Write(string line, Reply reply) => _lines.Writer.TryWrite((line, reply));

    /// <summary>What was to be written still is, if the connector takes it.</summary>
    public async ValueTask DisposeAsync()
    {
        using var patience = new CancellationTokenSource(TimeToEnd, MachinePorts.Clock);
        _lines.Writer.TryComplete();
        await _writing.WaitAsync(patience.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        lock (_lock) _isDisposed = true;
        if (_connector is { } connector) await connector.End(patience.Token);
    }

    private async Task WriteLines()
    {
        await foreach (var (line, reply) in _lines.Reader.ReadAllAsync())
        {
            try
            {
                await StartFor(reply).Write(line);
            }
            catch (Exception ex)
            {
                WriteFailed?.Invoke(line, reply, ex);
            }
        }
    }

    private IConnectorProcess StartFor(Reply reply)
    {
        lock (_lock)
        {
            if (_connector is null)
            {
                ObjectDisposedException.ThrowIf(_isDisposed, this);
                _connector = _start();
                _ = ReadLines(_connector);
            }

            return reply.Connector = _connector;
        }
    }

    private async Task ReadLines(IConnectorProcess connector)
    {
        await Task.Yield();
        try
        {
            while (await connector.Read() is { } line) LineArrived.Raise(line);
        }
        catch (IOException ex)
        {
            LogManager.Trace($"The connector can't be heard any more: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }

        // No other connector begins before everybody has heard of this one's end.
        lock (_lock)
        {
            _connector = null;
            Ended.Raise(connector);
        }

        using var patience = new CancellationTokenSource(TimeToEnd, MachinePorts.Clock);
        await connector.End(patience.Token);
    }
}
