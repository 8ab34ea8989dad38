namespace Corvane.DeviceProtocol;

/// <summary>The packets that a link has received, oldest first. Each goes to exactly one reader, as soon as there is one.</summary>
public sealed class PacketInbox
{
    private readonly Lock _lock = new();
    private readonly Queue<byte[]> _packets = new();
    private readonly LinkedList<TaskCompletionSource<byte[]?>> _readers = new();
    private bool _isClosed;

    public void Add(byte[] packet)
    {
        lock (_lock)
        {
            while (_readers.First is { } reader)
            {
                _readers.RemoveFirst();
                if (reader.Value.TrySetResult(packet)) return;
            }

            _packets.Enqueue(packet);
        }
    }

    /// <summary>Nothing more will come: what is there can still be read, whoever waits for more hears at once.</summary>
    public void Close()
    {
        lock (_lock)
        {
            _isClosed = true;
            foreach (var reader in _readers) reader.TrySetResult(null);
            _readers.Clear();
        }
    }

    /// <summary>A read that is cancelled or takes longer than <paramref name="timeout"/> milliseconds fails and takes no packet with it.</summary>
    public async Task<DataLinkReadResult<byte[]>> Read(int timeout, CancellationToken cancellation = default)
    {
        var reader = new TaskCompletionSource<byte[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (_lock)
        {
            if (timeout <= 0 || cancellation.IsCancellationRequested) reader.SetResult(null);
            else if (_packets.TryDequeue(out var waiting)) reader.SetResult(waiting);
            else if (_isClosed) reader.SetResult(null);
            else _readers.AddLast(reader);
        }

        if (!reader.Task.IsCompleted)
        {
            using var time = new CancellationTokenSource(TimeSpan.FromMilliseconds(timeout), MachinePorts.Clock);
            using var end = CancellationTokenSource.CreateLinkedTokenSource(time.Token, cancellation);
            await using (end.Token.Register(() => GiveUp(reader))) await reader.Task.ConfigureAwait(false);
        }

        return await reader.Task.ConfigureAwait(false) is { } packet
            ? new() { Success = true, Data = packet }
            : new() { ErrorCode = 10, ErrorMessage = "Timeout exceeded" };
    }

    private void GiveUp(TaskCompletionSource<byte[]?> reader)
    {
        lock (_lock)
        {
            _readers.Remove(reader);
            reader.TrySetResult(null);
        }
    }
}
