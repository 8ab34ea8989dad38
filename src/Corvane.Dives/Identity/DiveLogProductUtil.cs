namespace Corvane.Dives;

/// <summary>Names of dive computer models by product code.</summary>
public static class DiveLogProductUtil
{
    public static string FriendlyProductName(FinalLog finalLog) => finalLog.Product switch
    {
        < 0 => string.IsNullOrWhiteSpace(finalLog.ModelNumberAscii) ? DiveComputersConstId.Unknown : finalLog.ModelNumberAscii,
        FinalLog.LORRIN_PRODUCT => GetModelNameFromModelNumber(finalLog.ModelNumberAscii),
        var product => FriendlyProductName(product).Replace("Tx", "TX", StringComparison.Ordinal),
    };

    public static string FriendlyProductName(int product) => product == FinalLog.FENDLE_PRODUCT
        ? DiveComputersConstId.Fendle
        : FirmwareDataSupport.GetProductModelNameFromId(product);

    public static string GetModelNameFromModelNumber(string? modelNumberAscii)
    {
        var number = ModelOf(modelNumberAscii);
        return DiveComputerModels.All.FirstOrDefault(model => model.ModelNumber == number)?.Name ?? DiveComputersConstId.CorvaneDevice;
    }

    /// <summary>The number of a model; empty for most, which their product code alone identifies.</summary>
    public static string GetModelNumberFromModelName(string? name) => DiveComputerModels.Get(name)?.ModelNumber ?? "";

    /// <summary>Product code of the hardware that a dive computer reports.</summary>
    public static int GetProductFromHardwareType(string hardwareType) => FirmwareDataSupport.GetDataByFWID(hardwareType)?.ProductId ?? FinalLog.UNKNOWN_PRODUCT;

    public static bool IsLorrin(string? modelNumberAscii) => GetModelNameFromModelNumber(modelNumberAscii) == DiveComputersConstId.Lorrin;

    /// <summary>The model number without the variant behind its dash; short numbers are padded with NUL characters.</summary>
    private static string ModelOf(string? modelNumberAscii) => (modelNumberAscii ?? "").Split('-', '\0')[0];
}
