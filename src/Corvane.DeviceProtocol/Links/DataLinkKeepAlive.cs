namespace Corvane.DeviceProtocol;

/// <summary>
/// Keeps a dive computer with older firmware from ending an idle connection: after every four seconds without other
/// traffic it asks for the serial number. It never comes between a request and its reply, and ends for good when the
/// dive computer is about to take firmware or a picture.
/// </summary>
public sealed class DataLinkKeepAlive : IDeviceDataLink, IDisposable
{
    private const int ReplyTimeout = 1000;
    private static readonly TimeSpan Silence = TimeSpan.FromSeconds(4);

    /// <summary>Asks for the serial number, on every link in the form of the first generation.</summary>
    private static readonly byte[] KeepAliveMessage = ConnectionProtocols.GetProtocolSlipPacket(
        ConnectionProtocols.DCCP1, sourceAddress: 0xFF, targetAddress: 0x80, messageType: 0, new ReadDataByIdentifierMessage(0x8010).DataGram);

    private readonly Lock _lock = new();
    private readonly IDeviceDataLink _dataLink;
    private readonly ITimer _timer;
    private Task _tick = Task.CompletedTask;
    private int _callsRunning;
    private bool _hasEnded;

    public DataLinkKeepAlive(IDeviceDataLink dataLink)
    {
        _dataLink = dataLink;
        _timer = MachinePorts.Clock.CreateTimer(_ => _ = KeepAlive(), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        dataLink.OnDeviceDisconnected += HandleDisconnected;
    }

    public event EventHandler<string>? OnDeviceDisconnected
    {
        add => _dataLink.OnDeviceDisconnected += value;
        remove => _dataLink.OnDeviceDisconnected -= value;
    }

    public event EventHandler? OnBlockReady
    {
        add => _dataLink.OnBlockReady += value;
        remove => _dataLink.OnBlockReady -= value;
    }

    public int ConnectionProtocol => _dataLink.ConnectionProtocol;

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => _dataLink.ParseMessage(frame);

    public Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        if (!_hasEnded && BeginsDownload(packet)) End();
        return BetweenTicks(() => _dataLink.SendAsync(packet));
    }

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => BetweenTicks(() => _dataLink.ReadFrameAsync(timeout));

    /// <summary>The link itself stays open.</summary>
    public void Dispose()
    {
        _dataLink.OnDeviceDisconnected -= HandleDisconnected;
        End();
    }

    private async Task<T> BetweenTicks<T>(Func<Task<T>> call)
    {
        Task tick;
        lock (_lock)
        {
            _callsRunning++;
            tick = _tick;
        }

        try
        {
            await tick.ConfigureAwait(false);
            return await call().ConfigureAwait(false);
        }
        finally
        {
            lock (_lock)
            {
                _callsRunning--;
                if (!_hasEnded) _timer.Change(Silence, Silence);
            }
        }
    }

    private async Task KeepAlive()
    {
        var tick = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (_lock)
        {
            if (_hasEnded || _callsRunning > 0 || !_tick.IsCompleted) return;
            _tick = tick.Task;
        }

        try
        {
            await _dataLink.SendAsync(KeepAliveMessage).ConfigureAwait(false);
            await _dataLink.ReadFrameAsync(ReplyTimeout).ConfigureAwait(false);
        }
        catch (Exception ex)
        {
            // The next request finds out what is wrong with the link, and somebody waits for its outcome.
            Logger.Debug($"DataLinkKeepAlive: {ex}");
        }
        finally
        {
            tick.SetResult();
        }
    }

    private bool BeginsDownload(byte[] packet)
        => SLIPUtil.Decode(packet) is { } frame && ParseMessage(frame)?.Data is [RequestDownloadMessage.SERVICE_MESSAGE_ID, ..];

    private void HandleDisconnected(object? link, string deviceId) => End();

    private void End()
    {
        lock (_lock)
        {
            _hasEnded = true;
            _timer.Dispose();
        }
    }
}
