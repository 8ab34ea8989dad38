using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Takes messages over one Low Energy link, cut into frames that leave one at a time, and joins those that come.</summary>
internal sealed class BluetoothLEChunker
{
    private const int NOTIFY_MTU = 59;
    private const int WriteHeader = 3;

    private readonly Action<byte[]> _write;
    private readonly int _longestFrame;
    private readonly Queue<byte[]> _sendData = new();
    private readonly LoopbusDccp1ReceiveBuffer _received = new();
    private bool _isSending;

    /// <param name="write">After it <see cref="OnMessageSent"/> is called.</param>
    public BluetoothLEChunker(Action<byte[]> write, int mtu) => (_write, _longestFrame) = (write, Math.Min(NOTIFY_MTU, mtu - WriteHeader));

    public void Send(byte[] message)
    {
        if (message.Length == 0) return;
        foreach (var frame in LoopbusDccp1Chunker.ChunkData(message, _longestFrame)) _sendData.Enqueue(frame);
        if (!_isSending) SendNextPiece();
    }

    /// <param name="lastSuccessful">Otherwise the rest of the message is of no use.</param>
    public void OnMessageSent(bool lastSuccessful)
    {
        while (!lastSuccessful && _sendData.TryPeek(out var next) && !IsFirst(next)) _sendData.Dequeue();
        SendNextPiece();
    }

    /// <summary>The messages that end with the frame.</summary>
    public IReadOnlyList<byte[]> UnpackReceivedData(byte[] frame) => _received.OnData(frame);

    private static bool IsFirst(byte[] frame) => frame[1] == 0;

    private void SendNextPiece()
    {
        _isSending = _sendData.TryDequeue(out var frame);
        if (_isSending) _write(frame!);
    }
}
