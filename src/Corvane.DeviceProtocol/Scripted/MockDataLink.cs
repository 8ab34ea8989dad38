namespace Corvane.DeviceProtocol;

/// <summary>The link to a dive computer that answers from a script: the first line that matches a request is its reply.</summary>
public sealed class MockDataLink(IReadOnlyList<MockDataLinkLine> script, int connectionKind) : IDeviceDataLink
{
    private readonly Lock _lock = new();
    private readonly Queue<byte[]> _replies = new();

    /// <summary>Never raised: a scripted dive computer doesn't hang up.</summary>
    public event EventHandler<string>? OnDeviceDisconnected
    {
        add { }
        remove { }
    }

    public event EventHandler? OnBlockReady;

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionKind => connectionKind;

    public int ConnectionProtocol => ConnectionProtocols.DCCP1;

    public Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        var request = SLIPUtil.Decode(packet);
        var reply = request is null ? [] : script.FirstOrDefault(line => line.Match(request))?.GetReply(request);
        if (reply is not null)
        {
            lock (_lock) _replies.Enqueue(reply);
            if (request is not null) OnBlockReady?.Invoke(this, EventArgs.Empty);
        }

        return Task.FromResult(new DataLinkSendResult { Success = true });
    }

    /// <summary>Never waits: a reply is there as soon as its request has been sent.</summary>
    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout)
    {
        lock (_lock)
        {
            return Task.FromResult<DataLinkReadResult<byte[]>>(_replies.TryDequeue(out var reply)
                ? new() { Success = true, Data = reply }
                : new() { ErrorCode = -100, ErrorMessage = "Timeout (mock q empty)" });
        }
    }

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => LoopbusLinkMessageDCCP1.Parse(frame);
}
