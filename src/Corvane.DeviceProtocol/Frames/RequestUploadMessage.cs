namespace Corvane.DeviceProtocol;

/// <summary>Asks a dive computer to give data.</summary>
public sealed class RequestUploadMessage(int dataFormat, uint memoryAddress, uint memorySize)
    : MemoryRequestMessage(SERVICE_MESSAGE_ID, dataFormat, memoryAddress, memorySize)
{
    public const byte SERVICE_MESSAGE_ID = 0x35;
}
