namespace Corvane.LogBook.DiveComputers;

/// <summary>What is known of the models of dive computers and their firmware.</summary>
public static class FirmwareDataSupport
{
    public static FirmwareProductSupportData FirmwareData { get; private set; } = [];

    public static FirmwareDataInfo? GetDataByFWID(string? fwid) => FirmwareData.GetByFWID(fwid);

    public static FirmwareDataInfo? GetDataByModelName(string? modelName) => FirmwareData.GetByModelName(modelName);
}
