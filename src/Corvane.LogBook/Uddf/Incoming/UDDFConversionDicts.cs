/*
 * Maps the fixed words of a UDDF file to the texts stored in a dive's details, one table for each
 * detail. UDDFDiveLogDetailsImporter picks the table and looks the word up by its indexer, without
 * trimming it or changing its case. So a word that can reach a table needs an entry there, even
 * when no text fits it. An empty text leaves the detail blank and without a time stamp, just as
 * when the file has no word.
 */
namespace Corvane.LogBook.Uddf;

/// <summary>The words that UDDF has for something, and the texts that stand for them in a dive's details.</summary>
internal static class UDDFConversionDicts
{
    /// <summary>
    /// The word comes from the dive's site, not from the dive, so a dive without a site gets no
    /// environment.
    /// </summary>
    public static IReadOnlyDictionary<string, string> UddfEnvironmentDict { get; } = new Dictionary<string, string>
    {
        // The blank at the end is part of the format's word.
        ["unknown "] = "",
        ["ocean-sea"] = "Ocean/Sea",
        ["lake-quarry"] = "Lake/Quarry",
        ["river-spring"] = "River/Spring",
        ["cave-cavern"] = "Cave/Cavern",
        ["pool"] = "Pool",
        ["hyperbaric-chamber"] = "hyperbaricchamber",
        ["under-ice"] = "Under Ice",
        ["other"] = "Other",
    };

    public static IReadOnlyDictionary<string, string> UddfPlatformDict { get; } = new Dictionary<string, string>
    {
        ["beach-shore"] = "Beach/Shore",
        ["pier"] = "Pier",
        ["small-boat"] = "Small boat",
        ["charter-boat"] = "Charter boat",
        ["live-aboard"] = "Live-aboard",
        ["barge"] = "Barge",
        ["landside"] = "Landside",
        ["hyperbaric-facility"] = "Hyperbaric Facility",
        ["other"] = "Other",
    };

    /// <summary>
    /// Looked up with the type of the suit that the dive refers to; without such a suit the detail
    /// stays empty.
    /// </summary>
    public static IReadOnlyDictionary<string, string> UddfDressDict { get; } = new Dictionary<string, string>
    {
        ["dive-skin"] = "Dive Skin",
        ["wet-suit"] = "Wet Suit",
        ["dry-suit"] = "Dry Suit",
        ["hot-water-suit"] = "Hot water suit",
        ["other"] = "Other",
    };

    /// <summary>
    /// Only the word decides: "open-scuba" gives "Single Tank" whatever number of tanks the dive
    /// lists.
    /// </summary>
    public static IReadOnlyDictionary<string, string> UddfApparatusDict { get; } = new Dictionary<string, string>
    {
        ["open-scuba"] = "Single Tank",
        ["rebreather"] = "Rebreather",
        ["surface-supplied"] = "Surface Supplied",
        ["chamber"] = "Chamber",
        ["experimental"] = "Experimental",
    };

    public static IReadOnlyDictionary<string, string> UddfThermalComfortDict { get; } = new Dictionary<string, string>
    {
        ["not-indicated"] = "",
        ["comfortable"] = "Warm/Neutral",
        ["cold"] = "Cold",
        ["very-cold"] = "Very Cold",
        ["hot"] = "Hot",
    };

    public static IReadOnlyDictionary<string, string> UddfWorkloadDict { get; } = new Dictionary<string, string>
    {
        ["not-specified"] = "",
        ["resting"] = "Resting",
        ["light"] = "Light",
        ["moderate"] = "Moderate",
        ["severe"] = "Severe",
        ["exhausting"] = "Exhausting",
    };

    /// <summary>
    /// "vertigo" and "shared-air" are known words without a text, so they end up like a dive that
    /// tells no problem, whereas "none" is stored as the answer "None".
    /// </summary>
    public static IReadOnlyDictionary<string, string> UddfProblemsDict { get; } = new Dictionary<string, string>
    {
        ["none"] = "None",
        ["equalisation"] = "Equalization",
        ["vertigo"] = "",
        ["out-of-air"] = "Out of air",
        ["buoyancy"] = "Buoyancy",
        ["shared-air"] = "",
        ["rapid-ascent"] = "Rapid ascent",
        ["sea-sickness"] = "Sea sickness",
        ["other"] = "Other",
    };

    public static IReadOnlyDictionary<string, string> UddfMalfunctionsDict { get; } = new Dictionary<string, string>
    {
        ["none"] = "None",
        ["face-mask"] = "Face mask",
        ["fins"] = "Fins",
        ["weight-belt"] = "Weight belt",
        ["buoyancy-control-device"] = "BC",
        ["thermal-protection"] = "Thermal protection",
        ["dive-computer"] = "Dive computer",
        ["depth-gauge"] = "Depth gauge",
        ["pressure-gauge"] = "Pressure gauge",
        ["breathing-apparatus"] = "Breathing apparatus",
        ["deco-reel"] = "Deco reel",
        ["other"] = "Other",
    };
}
