/*
 * Builds and reads the answer 0x6E, the request's 0x2E + 0x40, with the identifier's high byte
 * first. Parse ignores bytes behind the identifier.
 */
namespace Corvane.DeviceProtocol;

/// <summary>The value has been changed.</summary>
public sealed class WriteDataByIdentifierResponse(int dataIdentifier)
{
    private const byte SERVICE_MESSAGE_ID = 0x6E;

    public byte[] DataGram => [SERVICE_MESSAGE_ID, (byte)(dataIdentifier >> 8), (byte)dataIdentifier];

    public static WriteDataByIdentifierResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [SERVICE_MESSAGE_ID, var high, var low, ..] ? new((high << 8) | low) : null;
}
