using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What is known of the models of dive computers and their firmware, for everybody who asks.</summary>
public static class FirmwareDataSupport
{
    private static FirmwareProductSupportData? _firmwareData;

    /// <summary>One object, whose content changes when there is news.</summary>
    public static FirmwareProductSupportData FirmwareData => _firmwareData ??= FirmwareDataUtility.GetFirmwareDataCombined();

    /// <summary>To be called before the first dive is decoded.</summary>
    public static void Startup(FirmwareProductSupportData firmwareData)
    {
        _firmwareData = firmwareData;
        FirmwareDataUtility.OnRebuildLiveComplete -= UpdateSupportData;
        FirmwareDataUtility.OnRebuildLiveComplete += UpdateSupportData;
        GlueBinder();
    }

    /// <summary>Those below know the models through these look-ups.</summary>
    public static void GlueBinder()
    {
        DiveLogProductUtil.RetrieveFriendlyProductName = GetProductModelNameFromId;
        DiveLogProductUtil.RetrieveProductFromHardwareType = fwid => GetDataByFWID(fwid)?.ProductId ?? FinalLog.UNKNOWN_PRODUCT;
        LoopbusDeviceVOExtensions.RetrieveFirmwareDataFromFWID = GetDataByFWID;
        LoopbusDeviceVOExtensions.RetrieveFriendlyProductNameFromFWID = GetProductModelNameFromFWID;
        DiveComputerCommunicatorFactory.RetrieveFirmwareDataFromModelName = GetDataByModelName;
        DiveLogAIUtil.RetrieveFirwmareDataByProductId = FirmwareData.GetByProductId;
    }

    public static void UpdateSupportData(FirmwareProductSupportData firmwareData) => FirmwareData.ReplaceWith(firmwareData);

    public static FirmwareDataInfo? GetDataByFWID(string? fwid) => FirmwareData.GetByFWID(fwid);

    public static FirmwareDataInfo? GetDataByModelName(string? modelName) => FirmwareData.GetByModelName(modelName);

    public static FirmwareDataInfo? GetDataByProductId(int productId) => FirmwareData.GetByProductId(productId);

    public static string GetProductModelNameFromFWID(string? fwid) => NameOf(GetDataByFWID(fwid));

    public static string GetProductModelNameFromId(int productId) => NameOf(GetDataByProductId(productId));

    private static string NameOf(FirmwareDataInfo? model) => model?.ProductName is { Length: > 0 } name ? name : DiveComputersConstId.CorvaneDevice;
}
