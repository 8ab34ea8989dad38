namespace Corvane.DeviceProtocol;

/// <summary>Cuts packets into plain slices for the Bluetooth service of the second generation.</summary>
public static class LoopbusDccp2Chunker
{
    private const int WriteHeader = 3;

    /// <param name="mtu">The link's. Each write takes three bytes of it for itself.</param>
    public static IReadOnlyList<byte[]> ChunkData(byte[] packet, int mtu) => [.. packet.Chunk(mtu - WriteHeader)];
}
