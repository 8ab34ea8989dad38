/*
 * Turns series types and their subtypes into names for display. The dictionaries hold terms, not
 * finished texts; the two methods pass a term to LocalizeHelper at each call, so a name is looked
 * up anew every time. GetTranslationForSubseries tries the rebreather's cylinder names first, then
 * the general line names, and at last the name of the whole series.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Names of series and of their lines.</summary>
public static class GraphSeriesLocalizations
{
    /// <summary>
    /// Pressure and CCR have the same term, and only the prefix added in GetTranslationForSeries
    /// tells them apart. PressureRate has no entry.
    /// </summary>
    public static IReadOnlyDictionary<GraphSeriesType, string> SeriesLabelLocalizations { get; } = new Dictionary<GraphSeriesType, string>
    {
        [GraphSeriesType.None] = "dive_computer/not_applicable_abbreviation",
        [GraphSeriesType.Time] = "common/time",
        [GraphSeriesType.Depth] = "dive_computer/depth",
        [GraphSeriesType.Deco] = "dive_computer/deco",
        [GraphSeriesType.Temperature] = "dive_computer/temperature",
        [GraphSeriesType.GF99] = "dive_details/gf99",
        [GraphSeriesType.O2H2N2] = "dive_details/o2_he_n2",
        [GraphSeriesType.Pressure] = "dive_details/pressure",
        [GraphSeriesType.O2Sensor] = "dive_details/o2_mv",
        [GraphSeriesType.Sac] = "dive_computer/sac",
        [GraphSeriesType.Ascent] = "dive_computer/ascent",
        [GraphSeriesType.GasSwitches] = "dive_details/gas_switch",
        [GraphSeriesType.Cns] = "dive_computer/cns",
        [GraphSeriesType.Events] = "graph/graph_events",
        [GraphSeriesType.CCR] = "dive_details/pressure",
        [GraphSeriesType.GasDensity] = "dive_details/gas_density",
        [GraphSeriesType.CO2] = "dive_list/co2",
        [GraphSeriesType.NDL] = "dive_computer/ndl",
        [GraphSeriesType.Milestones] = "graph/graph_milestones",
        [GraphSeriesType.AveloBuoyancy] = "dive_details/buoyancy",
        [GraphSeriesType.AveloPercentAir] = "dive_computer/oc_rec_submode_name_air",
        [GraphSeriesType.AveloRMV] = "dive_details/workload",
        [GraphSeriesType.AveloPumpingStatus] = "graph/avelo_pump_event",
    };

    /// <summary>
    /// None is left out on purpose of the lookup: its absence is what sends
    /// GetTranslationForSubseries on to the name of the series.
    /// </summary>
    public static IReadOnlyDictionary<GraphSeriesSubtype, string> SeriesSubtypeLabelLocalizations { get; } = new Dictionary<GraphSeriesSubtype, string>
    {
        [GraphSeriesSubtype.O2] = "ppO2",
        [GraphSeriesSubtype.He] = "ppHe",
        [GraphSeriesSubtype.N2] = "ppN2",
        [GraphSeriesSubtype.O2_Sensor1] = "dive_details/o2_mv_1",
        [GraphSeriesSubtype.O2_Sensor2] = "dive_details/o2_mv_2",
        [GraphSeriesSubtype.O2_Sensor3] = "dive_details/o2_mv_3",
        [GraphSeriesSubtype.Tank_1] = "dive_details/tank_1",
        [GraphSeriesSubtype.Tank_2] = "dive_details/tank_2",
        [GraphSeriesSubtype.Tank_3] = "dive_details/tank_3",
        [GraphSeriesSubtype.Tank_4] = "dive_details/tank_4",
    };

    /// <summary>A rebreather's cylinders have names of their own.</summary>
    public static IReadOnlyDictionary<GraphSeriesSubtype, string> CcrLabels { get; } = new Dictionary<GraphSeriesSubtype, string>
    {
        [GraphSeriesSubtype.Tank_1] = CcrTankLabels.DiluentPressureName,
        [GraphSeriesSubtype.Tank_2] = CcrTankLabels.O2PressureName,
    };

    public static string GetTranslationForSeries(GraphSeriesType graphSeriesType)
    {
        // A type without a term, such as PressureRate, gets an empty name instead of an exception.
        if (!SeriesLabelLocalizations.TryGetValue(graphSeriesType, out var term)) return "";
        var name = LocalizeHelper.Get(term);
        return graphSeriesType == GraphSeriesType.CCR ? "Hp " + name : name;
    }

    /// <summary>The name of one line, or of the series when its lines have none.</summary>
    public static string GetTranslationForSubseries(GraphSeriesType seriesType, GraphSeriesSubtype subType)
    {
        // Has to come before the general lookup, which also knows Tank_1 and Tank_2 and would give
        // them their plain tank names. Tank_3 and Tank_4 of a CCR series are not in CcrLabels and
        // go on to the next line.
        if (seriesType == GraphSeriesType.CCR && CcrLabels.TryGetValue(subType, out var cylinder)) return LocalizeHelper.Get(cylinder);
        // Depth with None finds no line name and gets the name of Depth; CCR with None gets the
        // prefixed pressure name.
        return SeriesSubtypeLabelLocalizations.TryGetValue(subType, out var term) ? LocalizeHelper.Get(term) : GetTranslationForSeries(seriesType);
    }
}
