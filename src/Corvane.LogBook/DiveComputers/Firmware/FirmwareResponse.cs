using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A firmware image as the maker made it, which only the dive computer can read; or why there is none.</summary>
public sealed class FirmwareResponse : BaseResponse
{
    public byte[] FirmwareBytes { get; init; } = [];
}
