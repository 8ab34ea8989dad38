/*
 * Builds the request that closes a transfer, a single byte 0x37.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Ends a transfer.</summary>
public sealed class RequestTransferExitMessage
{
    public const byte SERVICE_MESSAGE_ID = 0x37;

    public byte[] DataGram => [SERVICE_MESSAGE_ID];
}
