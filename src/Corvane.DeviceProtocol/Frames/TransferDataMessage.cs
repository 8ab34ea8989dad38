namespace Corvane.DeviceProtocol;

/// <summary>Gives a dive computer the next block, or asks it for one.</summary>
public sealed class TransferDataMessage(int blockCounter, ReadOnlyMemory<byte> data = default)
{
    public const byte SERVICE_MESSAGE_ID = 0x36;

    public byte[] DataGram => [SERVICE_MESSAGE_ID, (byte)blockCounter, .. data.Span];
}
