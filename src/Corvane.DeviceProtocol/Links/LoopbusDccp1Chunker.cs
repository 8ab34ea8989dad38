namespace Corvane.DeviceProtocol;

/// <summary>
/// Cuts packets for the Bluetooth service of the first generation: in front of each slice stand the number of all slices
/// and its own, from 0.
/// </summary>
public static class LoopbusDccp1Chunker
{
    private const int Header = 2;
    private const int WriteHeader = 3;

    /// <summary>Longer ones the dive computers don't take, whatever the link can carry.</summary>
    private const int LongestChunk = 60;

    /// <param name="mtu">The link's. Each write takes three bytes of it for itself.</param>
    public static IReadOnlyList<byte[]> ChunkForMtu(byte[] packet, int mtu) => ChunkData(packet, Math.Min(LongestChunk, mtu - WriteHeader));

    /// <summary>No chunks when the packet needs more than can be counted.</summary>
    /// <param name="chunkLength">With its header.</param>
    public static IReadOnlyList<byte[]> ChunkData(byte[] packet, int chunkLength)
    {
        if (chunkLength <= Header) return [];
        var slices = packet.Chunk(chunkLength - Header).DefaultIfEmpty([]).ToArray();
        return slices.Length > byte.MaxValue ? [] : [.. slices.Select((slice, index) => (byte[])[(byte)slices.Length, (byte)index, .. slice])];
    }
}
