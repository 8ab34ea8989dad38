namespace Corvane.Foundation;

/// <summary>What is known of the models of dive computers and their firmware, for everybody who asks.</summary>
public static class FirmwareDataSupport
{
    /// <summary>
    /// Always the same object; its content is replaced when newer data arrive. Until <see cref="Startup"/> it knows the models, but
    /// not what their firmware lacks.
    /// </summary>
    public static FirmwareProductSupportData FirmwareData { get; } = DiveComputerModels.Describe([]);

    /// <summary>To be called before the first dive is decoded.</summary>
    public static void Startup(FirmwareProductSupportData firmwareData) => FirmwareData.ReplaceWith(firmwareData);

    public static FirmwareDataInfo? GetDataByFWID(string? fwid) => FirmwareData.GetByFWID(fwid);

    public static FirmwareDataInfo? GetDataByModelName(string? modelName) => FirmwareData.GetByModelName(modelName);

    public static FirmwareDataInfo? GetDataByProductId(int productId) => FirmwareData.GetByProductId(productId);

    public static string GetProductModelNameFromFWID(string? fwid) => NameOf(GetDataByFWID(fwid));

    public static string GetProductModelNameFromId(int productId) => NameOf(GetDataByProductId(productId));

    private static string NameOf(FirmwareDataInfo? model) => model?.ProductName is { Length: > 0 } name ? name : DiveComputersConstId.CorvaneDevice;
}
