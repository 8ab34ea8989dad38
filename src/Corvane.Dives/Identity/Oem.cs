namespace Corvane.Dives;

/// <summary>The brands that dive computers are made for, by the code in their logs; 0 is the maker's own.</summary>
public static class Oem
{
    private static readonly string[] Names =
    [
        "CVI", "Titan", "ISC", "Aurora", "rEvo", "JJ", "Narked", "KISS", "Divex", "Hollis",
        "SF2", "Dive Rite", "Halcyon", "iQSub", "Triton", "SHARK", "JFD", "MSI", "MURO", "T-REB",
    ];

    public static string FromInt(int oem) => Names.ElementAtOrDefault(oem) ?? "--";
}
