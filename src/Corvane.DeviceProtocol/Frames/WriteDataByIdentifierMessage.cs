namespace Corvane.DeviceProtocol;

/// <summary>Changes one of a dive computer's values.</summary>
public sealed class WriteDataByIdentifierMessage(int dataIdentifier, byte[] dataRecords)
{
    public const byte SERVICE_MESSAGE_ID = 0x2E;

    public byte[] DataGram => [SERVICE_MESSAGE_ID, (byte)(dataIdentifier >> 8), (byte)dataIdentifier, .. dataRecords];
}
