/*
 * Maps model names to firmware ids through a table built once, when the class is first used, and
 * keyed by the same constants that the rest of the code compares.
 */
namespace Corvane.Dives;

/// <summary>The firmware id that the units of each model report, by the model's name.</summary>
public static class DiveComputerFirmwareIds
{
    /// <summary>
    /// Keys match by exact case, so "Ovik" misses "OVIK". Dunnel, Fendle and the general device
    /// name have no entry; the indexer throws for them, so look up with TryGetValue.
    /// </summary>
    public static IReadOnlyDictionary<string, string> ByModel { get; } = new Dictionary<string, string>
    {
        [DiveComputersConstId.Brennic] = "02-02",
        [DiveComputersConstId.Quillet] = "09-09",
        [DiveComputersConstId.Quillet2] = "08-A0",
        [DiveComputersConstId.Quillet3] = "16-14",
        [DiveComputersConstId.Varrow] = "0C-0D",
        [DiveComputersConstId.VarrowAi] = "0D-0D",
        [DiveComputersConstId.Varrow2] = "13-10",
        [DiveComputersConstId.Varrow3] = "1B-18",
        [DiveComputersConstId.Ovik] = "0A-0A",
        [DiveComputersConstId.Ovik2] = "0E-0D",
        [DiveComputersConstId.Hessik] = "1F-0A",
        [DiveComputersConstId.Talvin] = "15-12",
        [DiveComputersConstId.TalvinTx] = "17-12",
        [DiveComputersConstId.Lorrin] = "21-1C",
        [DiveComputersConstId.LorrinTx] = "22-1C",
    };
}
