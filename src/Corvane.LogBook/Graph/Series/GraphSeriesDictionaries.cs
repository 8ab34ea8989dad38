/*
 * Keeps one table with a row for each series type and derives the lookups for keys, colour keys,
 * sample readers and plotters from it. Static members are initialised in the order they are
 * written, so Registry must stay above the properties that read it. A type may have only one row,
 * because ToDictionary throws on a second one and the class could then not be used at all. Units,
 * decimals and the colours of single lines are not in the table: they depend on the settings or on
 * the subtype and are worked out on each call.
 */
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>What belongs to each series type: its keys, its unit, who takes its data from the samples and who draws them.</summary>
public static class GraphSeriesDictionaries
{
    // The info panel lists the series in this order.
    private static readonly (GraphSeriesType Type, string Key, string ColourKey, ICreateGraphDataPoints? Samples, IPlotWithPlot? Plot)[] Registry =
    [
        (Ascent, "Ascent", "ascent_fill_neg", new GraphSampleAscent(), new PlotSeriesAxisAscent()),
        (AveloBuoyancy, "AveloBuoyancy", "aveloBuoyancy", new GraphSampleAveloBuoyancy(), new PlotValidPointsAxis()),
        (AveloPercentAir, "AveloPercentAir", "aveloPercentAir", new GraphSampleAveloPercentAir(), new PlotValidPointsAxis()),
        (AveloRMV, "AveloRMV", "aveloRMV", new GraphSampleAveloRMV(), new PlotValidPointsAxis()),
        (Cns, "CNS", "cns", new GraphSampleCNS(), new PlotGenericSeriesAxis()),
        (CO2, "CO2", "co2", new GraphSampleCO2(), new PlotGenericSeriesAxis()),
        (Deco, "Deco", "deco_fill", new GraphSampleDeco(), new PlotSeriesAxisDeco()),
        (Depth, "Depth", "depth", new GraphSampleDepth(), new PlotGenericSeriesAxis()),
        (GasDensity, "GasDensity", "gasdensity", new GraphSampleGasDensity(), new PlotGenericSeriesAxis()),
        (GF99, "GF99", "gf", new GraphSampleGF99(), new PlotValidPointsAxis()),
        (NDL, "NDL", "ndl", new GraphSampleNDL(), new PlotGenericSeriesAxis()),
        (O2H2N2, "Gas", "o2hen2", new GraphSampleO2HeN2(), new PlotMultiSeriesAxis()),
        (O2Sensor, "O2", "O2Mv_high", new GraphSampleO2mv(), new PlotMultiSeriesAxis()),
        (Pressure, "Pressure", "t0_pressure", new GraphSamplePressure(), new PlotSeriesAxisPressure()),
        (Sac, "SAC", "sac", new GraphSampleSac(), new PlotValidPointsAxis()),
        (Temperature, "Temperature", "temp", new GraphSampleTemp(), new PlotGenericSeriesAxis()),
        (CCR, "XCCR", "t0_xccr_pressure", new GraphSampleCCR(), new PlotSeriesAxisPressure()),
        (Milestones, "Milestones", "annotation", null, null),
        (AveloPumpingStatus, "AveloPumpingStatus", "aveloBuoyancy", new GraphAveloPumpingStatus(), new PlotSeriesAxisEvents()),
        (Events, "Events", "events", new GraphSampleEvents(), new PlotSeriesAxisEvents()),
        (GasSwitches, "GasMixes", "gas_switches", new GraphSampleGasSwitches(), new PlotSeriesAxisEvents()),
    ];

    /// <summary>Names the value axis of a series and tells the series from others.</summary>
    public static IReadOnlyDictionary<GraphSeriesType, string> GraphKeys { get; } = Registry.ToDictionary(row => row.Type, row => row.Key);

    /// <summary>
    /// Not unique: AveloBuoyancy and AveloPumpingStatus share a colour key, so a series can't be
    /// found by its colour. GetColourKey falls back on this for the subtype None and gives an empty
    /// string for a type without a row, such as PressureRate.
    /// </summary>
    public static IReadOnlyDictionary<GraphSeriesType, string> GraphColourKeys { get; } = Registry.ToDictionary(row => row.Type, row => row.ColourKey);

    /// <summary>
    /// Milestones has no reader of its own and is left out here, so indexing with it throws; use
    /// TryGetValue where any type may come in. The readers are created once with the table and
    /// serve all graphs, so state kept in one would carry over from dive to dive.
    /// </summary>
    public static IReadOnlyDictionary<GraphSeriesType, ICreateGraphDataPoints> GraphSeriesSampleAssemblers { get; }
        = Registry.Where(row => row.Samples is not null).ToDictionary(row => row.Type, row => row.Samples!);

    /// <summary>
    /// Leaves out rows without a plotter, which again is Milestones. Each row has its own instance,
    /// even where several rows use the same class, and that instance is reused for every graph.
    /// </summary>
    public static IReadOnlyDictionary<GraphSeriesType, IPlotWithPlot> GraphSeriesAxesAssmeblers { get; }
        = Registry.Where(row => row.Plot is not null).ToDictionary(row => row.Type, row => row.Plot!);

    /// <summary>Units in the diver's present settings and language.</summary>
    public static IReadOnlyDictionary<GraphSeriesType, string> SeriesAxisUnits
    {
        // Builds a new dictionary on each read, so a changed setting or language shows at the next
        // read. Code that needs several units should read the property once and keep the result.
        get
        {
            var length = SettingDefinitions.FriendlyLengthUnit(Settings.LengthUnit);
            var pressure = SettingDefinitions.FriendlyTankUnit(Settings.TankUnit);
            // Shared by three entries: NDL shows it alone, while Ascent and Sac put it after a
            // slash. With the texts "m" and "min", Ascent becomes "m/min".
            var minutes = LocalizeHelper.Get("dive_computer/minutes_abbreviation");
            // Series drawn as events have no entry, nor do Milestones and PressureRate, so look
            // those up with TryGetValue.
            return new Dictionary<GraphSeriesType, string>
            {
                [Ascent] = $"{length}/{minutes}",
                [AveloBuoyancy] = UnitFormatter.GetWeightUnitString(Settings.WeightUnit) + " F",
                [AveloPercentAir] = "%",
                [AveloRMV] = UnitFormatter.GetVolumeFlowUnitString(Settings.VolumeUnit),
                [Cns] = "%",
                [CO2] = "mbar",
                [Depth] = length,
                [GasDensity] = "g/l",
                [GF99] = "%",
                [NDL] = minutes,
                [O2H2N2] = "ATA",
                [O2Sensor] = "mV",
                [Pressure] = pressure,
                [Sac] = $"{pressure}/{minutes}",
                [Temperature] = SettingDefinitions.FriendlyTemperatureUnit(Settings.TemperatureUnit),
                [CCR] = pressure,
            };
        }
    }

    /// <summary>With how many decimals a value is written.</summary>
    public static int GetDecimals(GraphSeriesType seriesType) => seriesType switch
    {
        Cns or GF99 or NDL => 0,
        // Divers plan their gases by hundredths.
        O2H2N2 or CO2 => 2,
        // A diver breathes less than one cubic foot a minute.
        AveloRMV when Settings.VolumeUnit == 1 => 2,
        _ => 1,
    };

    /// <summary>The colour key of one line of a series.</summary>
    public static string GetColourKey(GraphSeriesType seriesType, GraphSeriesSubtype subType) => subType switch
    {
        GraphSeriesSubtype.O2 => "ppO2",
        GraphSeriesSubtype.He => "ppHe",
        GraphSeriesSubtype.N2 => "ppN2",
        GraphSeriesSubtype.O2_Sensor1 => "O2Mv_low",
        GraphSeriesSubtype.O2_Sensor2 => "O2Mv_med",
        GraphSeriesSubtype.O2_Sensor3 => "O2Mv_high",
        GraphSeriesSubtype.Tank_1 => "t0_pressure",
        GraphSeriesSubtype.Tank_2 => "t1_pressure",
        GraphSeriesSubtype.Tank_3 => "t0_xccr_pressure",
        GraphSeriesSubtype.Tank_4 => "t1_xccr_pressure",
        _ => GraphColourKeys.GetValueOrDefault(seriesType, ""),
    };
}
