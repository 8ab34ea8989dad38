namespace Corvane.DeviceProtocol;

public static class DiveComputerExtensions
{
    private const uint SelectiveLogs = 0xC0000000;

    public static string FriendlyNameOrModelName(this DiveComputer device) => device.FriendlyName is { Length: > 0 } name ? name : device.GetModelNameFromLoopbusDeviceVO();

    /// <summary>The address to which those in the dive computer's list of dives are added.</summary>
    public static uint QnfAddressOrSelectiveAddress(this DiveComputer device) => device.LogMemAddress is 0x80000000 or 0x90000000 ? device.LogMemAddress : SelectiveLogs;
}
