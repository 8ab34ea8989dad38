/*
 * Goes once through the dives and sums up in a `DiveDetailsAnalysis` which details are filled in.
 * Each dive is first given a kind, which is the index for nearly all counters. A table then pairs
 * each detail with its counter, and `CountSection` works through it section by section, while
 * `CountGas` handles the tanks, which have to be unpacked from a text first. An empty list of
 * dives gives zeros and no computer names.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Usage;

/// <summary>Counts which details divers fill in.</summary>
internal static class DiveDetailsAnalysisAssembler
{
    /// <summary>The details by section: summary, environment, problems and gear.</summary>
    private static readonly (Func<DiveLogDetails, XMLNode?> Field, Func<DiveDetailsAnalysis, int[]> Counts)[][] Sections =
    [
        [
            (details => details.Buddy, analysis => analysis.Buddy),
            (details => details.Location, analysis => analysis.Location),
            (details => details.Site, analysis => analysis.Site),
            (details => details.Notes, analysis => analysis.Notes),
        ],
        [
            (details => details.AirTemperature, analysis => analysis.AirTemperature),
            (details => details.Visibility, analysis => analysis.Visibility),
            (details => details.Weather, analysis => analysis.Weather),
            (details => details.Platform, analysis => analysis.Platform),
            (details => details.Conditions, analysis => analysis.Conditions),
            (details => details.EnvironmentNotes, analysis => analysis.EnvironmentNotes),
        ],
        [
            (details => details.ThermalComfort, analysis => analysis.ThermalComfort),
            (details => details.Workload, analysis => analysis.Workload),
            (details => details.Problems, analysis => analysis.Problems),
            (details => details.Malfunctions, analysis => analysis.Malfunctions),
            (details => details.Symptoms, analysis => analysis.Symptoms),
            (details => details.ExposureToAltitude, analysis => analysis.ExposureToAltitude),
            (details => details.IssueNotes, analysis => analysis.IssueNotes),
        ],
        [
            (details => details.Dress, analysis => analysis.Dress),
            (details => details.Apparatus, analysis => analysis.Apparatus),
            (details => details.TankSize, analysis => analysis.TankSize),
            (details => details.Weight, analysis => analysis.Weight),
            (details => details.GearNotes, analysis => analysis.GearNotes),
        ],
    ];

    public static DiveDetailsAnalysis AssembleAnalysis(IEnumerable<DiveLog> diveLogList)
    {
        var analysis = new DiveDetailsAnalysis();
        foreach (var dive in diveLogList)
        {
            var kind = GetIndexForDiveType(dive);
            analysis.TotalDives[kind]++;
            // The position of a section in the table is also its index in the section counters, so
            // moving a row would change what those counters mean.
            foreach (var (section, fields) in Sections.Index()) CountSection(analysis, dive.DiveLogDetails, kind, section, fields);
            CountGas(analysis, dive.DiveLogDetails, kind);
            // In a file of another program, anything may stand as the name of the dive computer.
            var computer = dive.FinalLog.Product == FinalLog.UNKNOWN_PRODUCT ? DiveComputersConstId.Unknown : DiveLogProductUtil.FriendlyProductName(dive.FinalLog);
            // Names stay in the order in which they first occur.
            if (!analysis.ComputerNames.Contains(computer)) analysis.ComputerNames.Add(computer);
        }

        return analysis;
    }

    /// <summary>
    /// The place of a dive in the counts: recreational with one gas, with several gases, technical, with a rebreather, any other.
    /// </summary>
    public static int GetIndexForDiveType(DiveLog diveLog) => (diveLog.DiveLogHeader.DisplayMode, diveLog.DiveLogHeader.OCRecSubMode) switch
    {
        (0 or 3 or 4 or 5, _) => 3,
        (1, _) => 2,
        (6, 0 or 2) => 1,
        (6, _) => 0,
        (12, _) => 1,
        _ => 4,
    };

    /// <summary>
    /// Raises the counter of each filled field by kind, then those of the section by section
    /// number. For a dive of kind 2 with only `Dress` and `Weight` filled in, among the five fields
    /// of section 3, `Dress[2]` and `Weight[2]` go up, then `SectionOneField[3]` and
    /// `SectionTwoPlusFields[3]`, but not `SectionFull[3]`.
    /// </summary>
    private static void CountSection(
        DiveDetailsAnalysis analysis, DiveLogDetails details, int kind, int section, (Func<DiveLogDetails, XMLNode?> Field, Func<DiveDetailsAnalysis, int[]> Counts)[] fields)
    {
        var filled = 0;
        foreach (var (field, counts) in fields)
        {
            if (!IsFilled(field(details))) continue;
            counts(analysis)[kind]++;
            filled++;
        }

        // Separate conditions and no else, as a section with more fields counts in the lower steps
        // too.
        if (filled >= 1) analysis.SectionOneField[section]++;
        if (filled >= 2) analysis.SectionTwoPlusFields[section]++;
        if (filled == fields.Length) analysis.SectionFull[section]++;
    }

    private static void CountGas(DiveDetailsAnalysis analysis, DiveLogDetails details, int kind)
    {
        // Comes before the return below, so that gas notes count even for a dive without a
        // readable tank profile.
        if (IsFilled(details.GasNotes)) analysis.GasNotes[kind]++;
        if (TankProfileSerializer.ConvertStringToTankProfileData(details.TankProfileData?.Value) is not { } profile) return;
        // Selects the one array to raise, or none for a dive without used tanks. Five used tanks,
        // for example, fall to `TanksFourPlusValue`.
        var tanks = CountUsed(profile.TankData) switch
        {
            0 => null,
            1 => analysis.TanksOneValue,
            2 => analysis.TanksTwoValues,
            3 => analysis.TanksThreeValue,
            _ => analysis.TanksFourPlusValue,
        };
        if (tanks is not null) tanks[kind]++;
        var rebreatherTanks = CountUsed(profile.CcrTankData);
        // Counted apart from the tanks above, so one dive can appear in both groups. Two or more
        // rebreather tanks share a counter, and zero is not counted.
        if (rebreatherTanks > 0) (rebreatherTanks == 1 ? analysis.TanksOneCCRValue : analysis.TanksTwoCCRValues)[kind]++;
    }

    /// <summary>
    /// A tank counts as used only if it has a pressure. A missing list counts as empty.
    /// </summary>
    private static int CountUsed(List<DiveLogTankData>? tanks) => tanks?.Count(tank => tank.HasPressure) ?? 0;

    /// <summary>
    /// A missing node and an empty value both count as not filled in. Blanks alone count as filled
    /// in.
    /// </summary>
    private static bool IsFilled(XMLNode? detail) => !string.IsNullOrEmpty(detail?.Value);
}
