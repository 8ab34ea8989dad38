using static Corvane.Foundation.DiveComputersConstId;
using static Corvane.Foundation.SetTimeStyle;
using static Corvane.Foundation.SupportedCommandsByDC;

namespace Corvane.Foundation;

/// <summary>All models that this version knows. "firmware/FirmwareData.json" tells which firmware can do what.</summary>
public static class DiveComputerModels
{
    /// <summary>Of models that share a product number, the one that a search by this number should find comes first.</summary>
    public static IReadOnlyList<DiveComputerModel> All { get; } =
    [
        new(Fendle, 0, [], [], FullCommandList, NotSupported),
        new("Dunnel", 1, [], [], FullCommandList, NotSupported),
        new(Brennic, 2, ["02-02"], ["brennic"], BrennicSupportedCommandsList, NotSupported),
        new(Quillet, 3, ["09-09", "04-04"], ["quillet_gen1"], QuilletSupportedCommandsList, NoTimezone),
        new(Quillet2, 3, ["08-A0"], ["quillet_gen2"], Quillet2SupportedCommandsList, NoTimezone),
        new("Quillet 3", 10, ["16-14"], ["quillet_3"], Quillet3SupportedCommandsList, NoTimezone),
        new(Ovik, 4, ["0A-0A", "06-06"], ["ovik"], OVIKSupportedCommandsList, NoTimezone),
        new("OVIK 2", 7, ["0E-0D"], ["ovik_2"], OVIK2SupportedCommandsList, NoTimezone),
        new(Varrow, 5, ["0C-0D"], ["varrow"], VarrowSupportedCommandsList, NoTimezone),
        new("Varrow AI", 6, ["0D-0D"], ["varrow_ai"], VarrowAISupportedCommandsList, NoTimezone),
        new("Varrow 2", 11, ["13-10"], ["varrow_2"], Varrow2SupportedCommandsList, NoTimezone),
        new("Varrow 3", 11, ["1B-18"], ["varrow_3", "varrow3"], Varrow3SupportedCommandsList, HessikV7),
        new("Hessik", 8, ["1F-0A"], ["hessik"], HessikSupportedCommandsList, HessikV7),
        new("Talvin", 9, ["15-12"], ["talvin"], TalvinSupportedCommandsList, NoTimezone),
        new("Talvin TX", 13, ["17-12"], ["talvin_tx"], TalvinSupportedCommandsList, NoTimezone),
        new(Lorrin, 12, ["21-1C"], ["lorrin"], LorrinSupportedCommandsList, HessikV7, "15301"),
        // Over Bluetooth it calls itself "Lorrin", and is spoken with as one.
        new(LorrinTx, 12, ["22-1C"], [], FullCommandList, NotSupported, "15302"),
        // Stands for all models that are not known.
        new(CorvaneDevice, -1, [], [], FullCommandList, NotSupported),
    ];

    /// <summary>The words by which Bluetooth names are recognised as dive computers', those of the newest models first.</summary>
    public static string[] BluetoothWords { get; } =
        [.. All.Where(model => model.FirmwareIds.Length > 0).Select(model => model.Name.Split(' ')[0]).Distinct().Reverse()];

    /// <summary>The models with what their firmware can do. A model that the data lack counts as a current dive computer.</summary>
    public static FirmwareProductSupportData Describe(FirmwareProductSupportData firmware)
    {
        var today = (firmware.GetByModelName(CorvaneDevice) ?? new()) with { FWIDs = [] };
        return new(All.Select(model => KeyValuePair.Create(model.Name, model.Describe(firmware.GetByModelName(model.Name) ?? today))));
    }

    public static DiveComputerModel? Get(string? name) => All.FirstOrDefault(model => model.Name == name);
}
