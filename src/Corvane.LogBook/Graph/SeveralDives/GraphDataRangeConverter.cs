using System.Globalization;
using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>Finds the highest, the average and the lowest value of many dives at every step, series by series.</summary>
internal static class GraphDataRangeConverter
{
    /// <summary>The first of the results has all single curves; of series with several lines, each result has one.</summary>
    public static List<GraphableDataContainer> ConvertGraphDataToRangeData(IReadOnlyList<GraphableDataContainer> dataSet)
    {
        GraphDataInterpolator.AdjustDataForSmallestSampleRate(dataSet);
        var ranges = new List<Dictionary<GraphSeriesType, GraphSeriesData>> { new() };
        foreach (var type in Enum.GetValues<GraphSeriesType>())
        {
            var dives = dataSet.Where(dive => dive.GraphableData.ContainsKey(type)).ToList();
            var subTypes = GraphSeriesCategoryResolver.GetSeriesSubtypeForSeries(type);
            for (var line = 0; line < subTypes.Count; line++)
            {
                List<Curve> curves = [.. dives.Select(dive => CurveOf(dive.GraphableData[type], line, dive.DiveName)).OfType<Curve>()];
                if (curves.Count == 0) continue;
                while (ranges.Count <= line) ranges.Add([]);
                ranges[line][type] = CreateRange(curves, subTypes[line]);
            }
        }

        return [.. ranges.Select(range => new GraphableDataContainer(range, DiveName: ""))];
    }

    /// <summary>The line with this index; none where a dive has no points or the series is no curve.</summary>
    private static Curve? CurveOf(GraphSeriesData data, int line, string diveName)
    {
        Curve? curve = data switch
        {
            LineGraphGenericSeriesData single => new(single.SamplePoints, single.MaxValue.Y, diveName),
            GraphValidPointsData readings => new(readings.SamplePoints, readings.MaxValue, diveName),
            LineGraphMultiSeriesListData several when line < several.MultiSeriesPoints.Count => new(several.MultiSeriesPoints[line], several.MaxValue, diveName),
            GraphPressureData pressures when line < pressures.TankInfo.Count
                => new(pressures.TankInfo[line].SamplePoints, pressures.TankInfo.Max(tank => tank.MaxValue), diveName),
            _ => null,
        };
        return curve is { Points.Count: > 0 } ? curve : null;
    }

    private static GraphRangeData CreateRange(List<Curve> curves, GraphSeriesSubtype subType)
    {
        var range = new GraphRangeData { SubType = subType, MaxValue = curves.Max(curve => curve.MaxValue) };
        var (dive, dives) = (LocalizeHelper.Get("dive_common/dive"), LocalizeHelper.Get("dive_list/dives"));
        var steps = curves.Max(curve => curve.Points.Count);
        for (var step = 0; step < steps; step++)
        {
            var (time, sum, count) = (-1f, 0f, 0);
            var (highest, highestDive, lowest, lowestDive) = (float.NegativeInfinity, "", float.PositiveInfinity, "");
            foreach (var curve in curves)
            {
                if (step >= curve.Points.Count) continue;
                var value = curve.Points[step].Y;
                if (time < 0) time = curve.Points[step].X;
                if (value > highest) (highest, highestDive) = (value, curve.DiveName);
                if (value < lowest) (lowest, lowestDive) = (value, curve.DiveName);
                sum += value;
                count++;
            }

            var average = sum / count;
            range.LargestTimePoint = Math.Max(range.LargestTimePoint, time);
            range.MaxSeriesPoints.Add(new(time, highest));
            range.AverageSeriesPoints.Add(new(time, average));
            range.MinimumSeriesPoints.Add(new(time, lowest));
            range.SeriesMessages_1.Add(new(time, $"{Rounded(highest)} ({dive} {highestDive})"));
            range.SeriesMessages_2.Add(new(time, $"{Rounded(average)} ({count} {dives})"));
            range.SeriesMessages_3.Add(new(time, $"{Rounded(lowest)} ({dive} {lowestDive})"));
        }

        return range;
    }

    private static string Rounded(float value) => DiveGraphHitPointDataAssembler.Round(value, 2).ToString(CultureInfo.CurrentCulture);

    /// <summary>One line of one dive.</summary>
    private sealed record Curve(List<Vector2> Points, float MaxValue, string DiveName);
}
