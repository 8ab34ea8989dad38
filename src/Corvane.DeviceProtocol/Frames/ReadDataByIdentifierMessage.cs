namespace Corvane.DeviceProtocol;

/// <summary>Asks a dive computer for one of its values.</summary>
public sealed class ReadDataByIdentifierMessage(int dataIdentifier)
{
    public const byte SERVICE_MESSAGE_ID = 0x22;

    public byte[] DataGram => [SERVICE_MESSAGE_ID, (byte)(dataIdentifier >> 8), (byte)dataIdentifier];
}
