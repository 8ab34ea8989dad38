using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The firmware that was asked for, or why the catalogue cannot tell.</summary>
public sealed class FirmwareInformationResponse : BaseResponse
{
    public IReadOnlyList<FirmwareInformation> FirmwareInformationList { get; init; } = [];
}
