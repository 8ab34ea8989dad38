using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>When the partner system's pump began to fill or to empty the tank.</summary>
internal sealed class GraphAveloPumpingStatus : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var changes = new GraphEventData();
        var lastWork = AveloPumpStatus.NONE;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            var status = (AveloPumpStatus)sample.AveloPumpingStatus;
            // A pump that goes on filling or emptying after a pause is marked once.
            if (status is AveloPumpStatus.DROPOUT or AveloPumpStatus.NONE || status == lastWork) continue;
            lastWork = status;
            changes.EventDataObjectList.Add(new((int)sample.TimeSinceStartInSeconds, AveloUtil.AveloPumpstatusToString(sample.AveloPumpingStatus)));
        }

        return changes;
    }
}
