namespace Corvane.DeviceProtocol;

/// <summary>The next block from a dive computer, or its word that it has taken one.</summary>
public sealed class TransferDataResponse(int blockCounter, byte[] data)
{
    public int BlockCounter => blockCounter;

    public byte[] Data => data;

    public static TransferDataResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [_, var counter, .. var data] ? new(counter, data.ToArray()) : null;
}
