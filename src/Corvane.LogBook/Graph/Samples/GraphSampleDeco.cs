/*
 * Builds the stop depths, the outline of the stop area and the texts in minutes in one pass over
 * the samples. Tracker and time-to-surface points are added for every sample that is not a raw
 * record, while the outline grows only where a stop is due. A dive without decompression returns
 * before the loop with nothing added.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>The next decompression stop and the time to the surface.</summary>
internal sealed class GraphSampleDeco : ICreateGraphDataPoints
{
    /// <summary>
    /// In the diver's length unit. A shallower stop still extends the area but gets no text.
    /// </summary>
    private const float ShallowestStop = 0.1f;

    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var recordedIn = diveLog.DiveLogHeader.DepthUnitSystem;
        var unit = (int)Settings.LengthUnit;
        var separator = UIStandards.ApplyTitleColour(" / ");
        var deco = new GraphDecoData();
        if (!told.HasDecompression) return deco;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            var time = sample.TimeSinceStartInSeconds;
            // A stop time below 1 turns the depth into 0, which the steps below read as no stop.
            var stop = sample.NextStopTime >= 1 ? UnitConverter.ConvertDepth(sample.NextStopDepth, recordedIn, unit) : 0;
            // Must come before the outline is extended, as index ^2 there means the previous
            // sample. With stops of 3 at 100 s and 120 s and none at 110 s, the outline runs (100,
            // 3), (100, 0), (120, 0), (120, 3).
            deco.TrackerPoints.Add(new(time, stop));
            if (stop > 0)
            {
                // Between two decompression obligations the area goes up to the surface.
                if (deco.DecoStopPoints.Count > 0 && deco.TrackerPoints[^2].Y == 0) deco.DecoStopPoints.AddRange([new(deco.DecoStopPoints[^1].X, 0), new(time, 0)]);
                deco.DecoStopPoints.Add(new(time, stop));
            }

            if (stop >= ShallowestStop) deco.MessagePoints.Add(new(time, separator + Minutes(sample.NextStopTime)));
            deco.TtsMessagePoints.Add(new(time, Minutes(told.TimeToSurface(sample))));
            deco.TtsAtPlusFiveMessagePoints.Add(new(time, Minutes(told.AtPlusFive(sample))));
        }

        return deco;
    }

    /// <summary>Empty for an unknown time.</summary>
    private static string Minutes(int? value) => value?.ToString(CultureInfo.InvariantCulture) ?? "";
}
