namespace Corvane.DeviceProtocol;

/// <summary>A firmware image as it goes to the dive computer, enciphered and unread; or why it could not be fetched.</summary>
public sealed class FirmwareResponse : BaseResponse
{
    public byte[] FirmwareBytes { get; set; } = [];
}
