namespace Corvane.DeviceProtocol;

/// <summary>One of a dive computer's values, which has at least one byte.</summary>
public sealed class ReadDataByIdentifierResponse(int dataIdentifier, byte[] dataRecords)
{
    private const byte SERVICE_MESSAGE_ID = 0x62;

    public byte[] DataRecords => dataRecords;

    public byte[] DataGram => [SERVICE_MESSAGE_ID, (byte)(dataIdentifier >> 8), (byte)dataIdentifier, .. dataRecords];

    public static ReadDataByIdentifierResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [SERVICE_MESSAGE_ID, var high, var low, .. { Length: > 0 } records] ? new((high << 8) | low, records.ToArray()) : null;
}
