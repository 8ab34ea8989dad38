namespace Corvane.DeviceProtocol;

/// <summary>What a firmware id tells of the model. The firmware data fills both look-ups when it has been read.</summary>
public static class LoopbusDeviceVOExtensions
{
    public static Func<string, FirmwareDataInfo?> RetrieveFirmwareDataFromFWID { get; set; } = _ => new FirmwareDataInfo();

    public static Func<string, string> RetrieveFriendlyProductNameFromFWID { get; set; } = _ => "Corvane Device";

    public static string GetModelNameFromFWID(string fwid) => RetrieveFriendlyProductNameFromFWID(fwid);
}
