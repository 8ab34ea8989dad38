using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>Brings the series of dives with different sample intervals to the shortest of them, so that they can be compared step by step.</summary>
internal static class GraphDataInterpolator
{
    private const int FewestPoints = 3;

    // Samples every 15 s and every 10 s fall together every 30 s, after two of the longer intervals. Dives whose samples
    // don't fall together after this many stay as they are.
    private const int MostIntervalsToMeet = 3;

    /// <summary>A dive of two days at the shortest interval has fewer. A file may hold any times.</summary>
    private const float MostPoints = 1_000_000;

    /// <summary>Replaces the points in the dives' own data, which begin at time 0.</summary>
    public static void AdjustDataForSmallestSampleRate(IReadOnlyList<GraphableDataContainer> graphDataList)
    {
        var intervals = GetSampleRates(graphDataList);
        if (intervals.Count < 2) return;
        var target = intervals.Min();
        foreach (var data in graphDataList.SelectMany(dive => dive.GraphableData.Values))
        {
            switch (data)
            {
                case LineGraphGenericSeriesData curve: curve.SamplePoints = InterpolateSampleList(curve.SamplePoints, target); break;
                case GraphValidPointsData readings: readings.SamplePoints = InterpolateSampleList(readings.SamplePoints, target); break;
                case GraphPressureData pressures:
                    foreach (var tank in pressures.TankInfo) tank.SamplePoints = InterpolateSampleList(tank.SamplePoints, target);
                    break;
                case LineGraphMultiSeriesListData curves:
                    for (var i = 0; i < curves.MultiSeriesPoints.Count; i++) curves.MultiSeriesPoints[i] = InterpolateSampleList(curves.MultiSeriesPoints[i], target);
                    break;
            }
        }
    }

    /// <summary>The different intervals of the dives' profiles in seconds.</summary>
    public static IReadOnlyList<float> GetSampleRates(IReadOnlyList<GraphableDataContainer> graphDataList) =>
    [
        .. graphDataList
            .Select(dive => dive.GraphableData.GetValueOrDefault(GraphSeriesType.Depth))
            .OfType<LineGraphGenericSeriesData>()
            .Where(depth => depth.SamplePoints.Count >= FewestPoints)
            .Select(depth => depth.SamplePoints[1].X - depth.SamplePoints[0].X)
            .Where(interval => interval > 0)
            .Distinct(),
    ];

    /// <summary>One point every <paramref name="targetSampleRate"/> seconds, on the straight lines between the given ones.</summary>
    public static List<Vector2> InterpolateSampleList(List<Vector2> samples, float targetSampleRate)
    {
        if (samples.Count < FewestPoints) return samples;
        var interval = samples[1].X - samples[0].X;
        if (targetSampleRate >= interval || GetSampleIntervalForSampleRate(interval, targetSampleRate) == 0) return samples;
        if ((samples[^1].X - samples[0].X) / targetSampleRate is not < MostPoints) return samples;

        var interpolated = new List<Vector2> { samples[0] };
        var after = 1;
        for (var time = samples[0].X + targetSampleRate; time <= samples[^1].X; time += targetSampleRate)
        {
            while (samples[after].X < time) after++;
            var (from, to) = (samples[after - 1], samples[after]);
            interpolated.Add(time == to.X ? to : new(time, float.Lerp(from.Y, to.Y, (time - from.X) / (to.X - from.X))));
        }

        return interpolated;
    }

    /// <summary>After how many of its own intervals a dive's samples fall together with those of the target; 0 when it takes more than three.</summary>
    public static int GetSampleIntervalForSampleRate(float diveSampleRate, float targetSampleRate)
    {
        for (var intervals = 1; intervals <= MostIntervalsToMeet; intervals++)
            if (diveSampleRate * intervals % targetSampleRate == 0) return intervals;
        return 0;
    }
}
