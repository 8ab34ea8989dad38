using System.Globalization;

namespace Corvane.LogBook.Graph;

/// <summary>Finds the highest, the average and the lowest value of many dives at every moment, series by series.</summary>
internal static class GraphDataRangeConverter
{
    /// <summary>The first of the results has all single curves; of series with several lines, each result has one.</summary>
    public static List<GraphableDataContainer> ConvertGraphDataToRangeData(IReadOnlyList<GraphableDataContainer> dataSet)
    {
        var ranges = new List<Dictionary<GraphSeriesType, GraphSeriesData>> { new() };
        foreach (var type in Enum.GetValues<GraphSeriesType>())
        {
            var dives = dataSet.Where(dive => dive.GraphableData.ContainsKey(type)).ToList();
            var subTypes = GraphSeriesCategoryResolver.GetSeriesSubtypeForSeries(type);
            for (var line = 0; line < subTypes.Count; line++)
            {
                List<CurveInRange> curves = [.. dives.Select(dive => CurveOf(dive.GraphableData[type], line, dive.DiveName)).OfType<CurveInRange>()];
                if (curves.Count == 0) continue;
                while (ranges.Count <= line) ranges.Add([]);
                ranges[line][type] = CreateRange(curves, [.. dives.Select(ProfileOf)], subTypes[line]);
            }
        }

        return [.. ranges.Select(range => new GraphableDataContainer(range, DiveName: ""))];
    }

    /// <summary>The line with this index; none where a dive has no points or the series is no curve that can be compared.</summary>
    private static CurveInRange? CurveOf(GraphSeriesData data, int line, string diveName)
    {
        CurveInRange? curve = data switch
        {
            LineGraphGenericSeriesData { HasUnit: true } single => new([single.SamplePoints], single.MaxValue.Y, diveName),
            GraphValidPointsData readings => new(readings.ValidDataPointSets, readings.MaxValue, diveName),
            LineGraphMultiSeriesListData several when line < several.MultiSeriesPoints.Count => new([several.MultiSeriesPoints[line]], several.MaxValue, diveName),
            GraphPressureData pressures when line < pressures.TankInfo.Count
                => new(pressures.TankInfo[line].ValidDataPointSets, pressures.TankInfo.Max(tank => tank.MaxValue), diveName),
            _ => null,
        };
        return curve is { IsEmpty: false } ? curve : null;
    }

    private static CurveInRange ProfileOf(GraphableDataContainer dive)
        => new([((LineGraphGenericSeriesData)dive.GraphableData[GraphSeriesType.Depth]).SamplePoints], 0, dive.DiveName);

    /// <summary>The range has a point wherever one of the dives has a sample, and a gap where none has a reading.</summary>
    /// <param name="curves">The readings of the dives.</param>
    /// <param name="profiles">Their depths, which go on while there is no reading.</param>
    /// <param name="subType">What the curves are of.</param>
    private static GraphRangeData CreateRange(List<CurveInRange> curves, List<CurveInRange> profiles, GraphSeriesSubtype subType)
    {
        var range = new GraphRangeData { SubType = subType, MaxValue = curves.Max(curve => curve.MaxValue) };
        var (dive, dives) = (LocalizeHelper.Get("dive_common/dive"), LocalizeHelper.Get("dive_list/dives"));
        for (var time = Next(float.NegativeInfinity); float.IsFinite(time); time = Next(time))
        {
            var (sum, count) = (0f, 0);
            var (highest, highestDive, lowest, lowestDive) = (float.NegativeInfinity, "", float.PositiveInfinity, "");
            foreach (var curve in curves)
            {
                if (curve.ValueAt(time) is not { } value) continue;
                if (value > highest) (highest, highestDive) = (value, curve.DiveName);
                if (value < lowest) (lowest, lowestDive) = (value, curve.DiveName);
                sum += value;
                count++;
            }

            Add(range.Highest, highest, $"{dive} {highestDive}");
            Add(range.Average, sum / count, $"{count} {(count == 1 ? dive : dives)}");
            Add(range.Lowest, lowest, $"{dive} {lowestDive}");

            void Add(GraphValidPointsData line, float value, string source)
            {
                if (count == 0)
                {
                    line.AddMessage(time, "--");
                    return;
                }

                line.AddReading(time, value);
                line.AiMessagePoints.Add(new(time, $"{DiveGraphHitPointDataAssembler.Round(value, 2).ToString(CultureInfo.CurrentCulture)} ({source})"));
            }
        }

        foreach (var line in new[] { range.Highest, range.Average, range.Lowest }) line.EndRun();
        return range;

        float Next(float time) => curves.Concat(profiles).Min(curve => curve.GoPast(time));
    }
}
