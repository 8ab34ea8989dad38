using System.Numerics;
using OxyPlot.Annotations;
using static Corvane.LogBook.Graph.DiveGraphPlotLineAnnotationCreator;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>Marks when a dive was deepest, and when each tank had two thirds, half and one third of its gas left.</summary>
internal static class GraphMilestoneAssembler
{
    // The markers between dives in a row are depth series, too, but of only two points.
    private const int PointsOfMarker = 2;

    public static List<LineAnnotation> AssembleMilestoneData(IReadOnlyList<GraphableDataContainer> graphableData, GraphStyleContainer styleContainer)
        => [.. graphableData.SelectMany(dive => GetMaxDepthMilestone(dive, styleContainer)
            .Concat(GetPressureMilestones(dive, Pressure, styleContainer))
            .Concat(GetPressureMilestones(dive, CCR, styleContainer)))];

    /// <summary>Seconds at which a tank passed two thirds, half and one third of its highest pressure; none where it never did.</summary>
    public static (float? TwoThirds, float? Half, float? OneThird) GetPressureMilestonesFromTank(IReadOnlyList<Vector2> tank)
    {
        var highest = tank.Max(point => point.Y);
        var (half, third) = (MathF.Round(highest * 0.5f), MathF.Round(highest / 3));
        var twoThirds = MathF.Round(highest - third);
        var times = (TwoThirds: (float?)null, Half: (float?)null, OneThird: (float?)null);
        for (var i = 1; i < tank.Count; i++)
        {
            // The pressure has passed a threshold when it fell further since the last sample than it is away from the threshold now.
            var (time, pressure) = (tank[i].X, tank[i].Y);
            var drop = tank[i - 1].Y - pressure;
            if (drop > Math.Abs(pressure - twoThirds)) times.TwoThirds = time;
            if (drop > Math.Abs(pressure - half)) times.Half = time;
            else if (drop > Math.Abs(pressure - third)) times.OneThird = time;
        }

        return times;
    }

    private static IEnumerable<LineAnnotation> GetMaxDepthMilestone(GraphableDataContainer dive, GraphStyleContainer style)
    {
        if (!GraphPreferences.GetMaxDepthMilestonePreference()
            || dive.GraphableData.GetValueOrDefault(Depth) is not LineGraphGenericSeriesData { SamplePoints.Count: > PointsOfMarker } depth)
        {
            yield break;
        }

        var colour = DiveGraphPlotLineSeriesUtils.GetPlotColor(style, Depth, GraphSeriesSubtype.None);
        yield return CreateLineAnnotation(depth.MaxValue.X, LocalizeHelper.Get("dive_details/max_depth"), Milestones, Depth, colour, dive.DiveName);
    }

    private static IEnumerable<LineAnnotation> GetPressureMilestones(GraphableDataContainer dive, GraphSeriesType seriesType, GraphStyleContainer style)
    {
        if (dive.GraphableData.GetValueOrDefault(seriesType) is not GraphPressureData pressures) yield break;
        foreach (var (subType, tank) in GraphSeriesCategoryResolver.PressureSeriesTankSubtypes.Zip(pressures.TankInfo))
        {
            if (tank.SamplePoints.Count == 0) continue;
            var times = GetPressureMilestonesFromTank(tank.SamplePoints);
            var colour = DiveGraphPlotLineSeriesUtils.GetPlotColor(style, seriesType, subType);
            var label = GraphSeriesLocalizations.GetTranslationForSubseries(seriesType, subType);
            foreach (var (isOn, time, share) in new[]
            {
                (GraphPreferences.GetTwoThirdsPressureMilestonePreference(), times.TwoThirds, "2/3 "),
                (GraphPreferences.GetHalfPressureMilestonePreference(), times.Half, "1/2 "),
                (GraphPreferences.GetOneThirdPressureMilestonePreference(), times.OneThird, "1/3 "),
            })
            {
                if (isOn && time is >= 0) yield return CreateLineAnnotation(time.Value, share + label, Milestones, seriesType, colour, dive.DiveName);
            }
        }
    }
}
