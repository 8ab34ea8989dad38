/*
 * Groups the series types by the shape of their data and names the lines each of them has.
 * GetSeriesSubtypeForSeries turns a type into an ordered list, and GraphDataRangeConverter walks
 * that list by index, using the index to pick a dive's curve or tank as well. The order of the
 * subtypes must therefore match the order of the curves in the data.
 */
using static Corvane.LogBook.Graph.GraphSeriesSubtype;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>Series types by the kind of their data.</summary>
internal static class GraphSeriesCategoryResolver
{
    /// <summary>Series of one curve.</summary>
    public static IReadOnlyList<GraphSeriesType> GenericDataSeries { get; } = [Cns, CO2, Depth, GasDensity, NDL, Temperature];

    /// <summary>Series of several curves.</summary>
    public static IReadOnlyList<GraphSeriesType> MultiDataSeries { get; } = [O2H2N2, O2Sensor, PressureRate];

    public static IReadOnlyList<GraphSeriesType> PressureDataSeries { get; } = [Pressure, CCR];

    /// <summary>Series of one curve with gaps, where texts take the place of readings.</summary>
    public static IReadOnlyList<GraphSeriesType> ValidDataSeries { get; } = [Sac, GF99, AveloRMV, AveloBuoyancy, AveloPercentAir];

    public static IReadOnlyList<GraphSeriesType> StandardAnnotationSeries { get; } = [GasSwitches, Events, AveloPumpingStatus];

    /// <summary>The series that milestones are taken from.</summary>
    public static IReadOnlyList<GraphSeriesType> MilestoneAnnotationSeries { get; } = [Depth, Pressure, CCR];

    public static IReadOnlyList<GraphSeriesSubtype> GasMixSeriesSubtypes { get; } = [O2, He, N2];

    public static IReadOnlyList<GraphSeriesSubtype> O2SensorSeriesSubtypes { get; } = [O2_Sensor1, O2_Sensor2, O2_Sensor3];

    /// <summary>
    /// The index is the tank's place in the data, so Tank_1 stands for index 0. A range covers four
    /// tanks at most, as a fifth would have no subtype here.
    /// </summary>
    public static IReadOnlyList<GraphSeriesSubtype> PressureSeriesTankSubtypes { get; } = [Tank_1, Tank_2, Tank_3, Tank_4];

    /// <summary>
    /// Has one entry and is not empty, so that a loop over the lines still runs once, with index 0,
    /// for a series of a single curve.
    /// </summary>
    private static readonly IReadOnlyList<GraphSeriesSubtype> OneLine = [GraphSeriesSubtype.None];

    public static IReadOnlyList<GraphSeriesSubtype> GetSeriesSubtypeForSeries(GraphSeriesType seriesType) => seriesType switch
    {
        O2H2N2 => GasMixSeriesSubtypes,
        Pressure or CCR or PressureRate => PressureSeriesTankSubtypes,
        O2Sensor => O2SensorSeriesSubtypes,
        _ => OneLine,
    };
}
