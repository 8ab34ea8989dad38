/*
 * Splits the series types into groups without overlap, so a type is offered in one place only.
 * Time, PressureRate, Milestones and AveloPumpingStatus are in no group, and a new type stays out
 * as well until it is added to a list.
 */
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>The groups in which the series are offered to be shown or hidden.</summary>
public static class GraphSeriesToggleCategories
{
    public static IReadOnlyList<GraphSeriesType> StandardSeriesTypes { get; } = [Depth, Ascent, Temperature, Events];

    public static IReadOnlyList<GraphSeriesType> DecoSeriesTypes { get; } = [NDL, Deco, GF99];

    public static IReadOnlyList<GraphSeriesType> GasSeriesTypes { get; } = [O2H2N2, GasDensity, Cns, GasSwitches];

    public static IReadOnlyList<GraphSeriesType> PressureSeriesTypes { get; } = [Pressure, Sac, CCR];

    public static IReadOnlyList<GraphSeriesType> RebreatherSeriesTypes { get; } = [O2Sensor, CO2];

    public static IReadOnlyList<GraphSeriesType> AveloSeriesTypes { get; } = [AveloBuoyancy, AveloPercentAir, AveloRMV];
}
