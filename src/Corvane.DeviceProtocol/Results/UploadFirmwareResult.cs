namespace Corvane.DeviceProtocol;

/// <summary>Whether the dive computer took a firmware image.</summary>
public sealed class UploadFirmwareResult : BaseResponse
{
    public bool Data { get; set; }
}
