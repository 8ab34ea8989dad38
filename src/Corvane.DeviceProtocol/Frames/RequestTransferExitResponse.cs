/*
 * Accepts a message that begins with 0x77, the request's 0x37 + 0x40, and keeps what follows,
 * perhaps nothing.
 */
namespace Corvane.DeviceProtocol;

/// <summary>The transfer has ended.</summary>
public sealed class RequestTransferExitResponse(byte[] paramRecords)
{
    public byte[] ParamRecords => paramRecords;

    public static RequestTransferExitResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [0x77, .. var records] ? new(records.ToArray()) : null;
}
