using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A device that the application has named, and its link once there is one.</summary>
internal sealed class HeldDevice(string id, IRadio radio, Action<string> tellPacket) : IAsyncDisposable
{
    private readonly Turns _sends = new();
    private CancellationTokenSource _attempt = new();
    private CancellationTokenSource _reading = new();

    /// <summary>Kept after the connection has ended: what came before the end can still be read.</summary>
    private IDiveComputerDataLink? _link;

    /// <summary>Whatever makes or ends the device's connection takes its turn here.</summary>
    public Turns Turns { get; } = new();

    public async Task<ConnectionResult> Connect(int kind)
    {
        var connection = await radio.Connect(id, kind, _attempt.Token);
        if (connection.Link is { } link)
        {
            link.OnBlockReady += (_, _) => tellPacket(id);
            _link = link;
        }

        return connection.Result;
    }

    /// <summary>Refuses what is asked about the device, first of all, and ends the attempt to connect that is under way.</summary>
    public void GiveUp()
    {
        radio.AnswerPin(new() { DeviceID = id });
        Interlocked.Exchange(ref _attempt, new()).Cancel();
    }

    public Task<DisconnectDeviceResult> Disconnect() => radio.Disconnect(id);

    public Task<DataLinkSendResult> Send(byte[] packet)
        => _link is { } link ? _sends.Take(() => link.SendAsync(packet)) : Task.FromResult(NotConnected<DataLinkSendResult>());

    /// <summary>Takes over from a read that still waits: nobody wants that one's packet any more.</summary>
    public Task<DataLinkReadResult<byte[]>> Read(int timeout)
    {
        var reading = new CancellationTokenSource();
        Interlocked.Exchange(ref _reading, reading).Cancel();
        return _link is { } link ? link.ReadFrameAsync(timeout, reading.Token) : Task.FromResult(NotConnected<DataLinkReadResult<byte[]>>());
    }

    /// <summary>The device is free when this ends.</summary>
    public async ValueTask DisposeAsync()
    {
        GiveUp();
        await Turns.Take(Disconnect);
        _attempt.Dispose();
        _reading.Dispose();
    }

    private static T NotConnected<T>()
        where T : BaseResponse, new()
        => new() { ErrorCode = LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_interrupted") };
}
