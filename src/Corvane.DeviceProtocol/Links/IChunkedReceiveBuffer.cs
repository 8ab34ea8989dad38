namespace Corvane.DeviceProtocol;

/// <summary>Puts packets together again from a link's notifications.</summary>
public interface IChunkedReceiveBuffer
{
    /// <summary>Takes a notification and gives the packets that end with it. What it holds of the next one is kept.</summary>
    IReadOnlyList<byte[]> OnData(ReadOnlySpan<byte> notification);
}
