namespace Corvane.Dives;

/// <summary>Names of dive computer models by product code. The data set of models replaces both look-ups at start.</summary>
public static class DiveLogProductUtil
{
    public static Func<int, string?> RetrieveFriendlyProductName { get; set; } = NameOfKnownProduct;

    /// <summary>Product code of the hardware that a dive computer reports, −1 when unknown.</summary>
    public static Func<string, int> RetrieveProductFromHardwareType { get; set; } = _ => FinalLog.UNKNOWN_PRODUCT;

    public static string FriendlyProductName(FinalLog finalLog) => finalLog.Product switch
    {
        < 0 => string.IsNullOrWhiteSpace(finalLog.ModelNumberAscii) ? DiveComputersConstId.Unknown : finalLog.ModelNumberAscii,
        FinalLog.LORRIN_PRODUCT => GetModelNameFromModelNumber(finalLog.ModelNumberAscii),
        var product => FriendlyProductName(product).Replace("Tx", "TX", StringComparison.Ordinal),
    };

    public static string FriendlyProductName(int product) => product == FinalLog.FENDLE_PRODUCT
        ? DiveComputersConstId.Fendle
        : RetrieveFriendlyProductName(product) ?? DiveComputersConstId.CorvaneDevice;

    public static string GetModelNameFromModelNumber(string? modelNumberAscii) => ModelOf(modelNumberAscii) switch
    {
        DiveComputerModelNumberAscii.Lorrin => DiveComputersConstId.Lorrin,
        DiveComputerModelNumberAscii.LorrinTx => DiveComputersConstId.LorrinTx,
        _ => DiveComputersConstId.CorvaneDevice,
    };

    /// <summary>The other way round; empty for a model that needs none.</summary>
    public static string GetModelNumberFromModelName(string? name) => name switch
    {
        DiveComputersConstId.Lorrin => DiveComputerModelNumberAscii.Lorrin,
        DiveComputersConstId.LorrinTx => DiveComputerModelNumberAscii.LorrinTx,
        _ => "",
    };

    public static int GetProductFromHardwareType(string hardwareType) => RetrieveProductFromHardwareType(hardwareType);

    public static bool IsLorrin(string? modelNumberAscii) => ModelOf(modelNumberAscii) == DiveComputerModelNumberAscii.Lorrin;

    /// <summary>What stands before the variant; a short number is filled up with NUL characters.</summary>
    private static string ModelOf(string? modelNumberAscii) => (modelNumberAscii ?? "").Split('-', '\0')[0];

    private static string NameOfKnownProduct(int product) => product switch
    {
        FinalLog.DUNNEL_PRODUCT => DiveComputersConstId.Dunnel,
        FinalLog.BRENNIC_PRODUCT => DiveComputersConstId.Brennic,
        FinalLog.QUILLET_PRODUCT => DiveComputersConstId.Quillet,
        FinalLog.OVIK_PRODUCT => DiveComputersConstId.Ovik,
        FinalLog.VARROW_PRODUCT => DiveComputersConstId.Varrow,
        FinalLog.VARROW_AI_PRODUCT => DiveComputersConstId.VarrowAi,
        FinalLog.OVIK_2_PRODUCT => DiveComputersConstId.Ovik2,
        FinalLog.HESSIK_PRODUCT => DiveComputersConstId.Hessik,
        FinalLog.TALVIN_PRODUCT => DiveComputersConstId.Talvin,
        FinalLog.QUILLET3_PRODUCT => DiveComputersConstId.Quillet3,
        FinalLog.VARROW2_PRODUCT => DiveComputersConstId.Varrow2,
        FinalLog.LORRIN_PRODUCT => DiveComputersConstId.Lorrin,
        FinalLog.TALVIN_TX_PRODUCT => DiveComputersConstId.TalvinTx,
        _ => "",
    };
}
