/*
 * Turns raw records whose first byte is 0x30 into marks on the time axis and passes over ordinary
 * samples. A tag is placed by its own time stamp less the start of the dive. A buoyancy reset,
 * looked for only on dives with the partner's system, is placed by its time point plus the offset
 * of the first sample.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>The diver's tags, and resets of the partner system's buoyancy.</summary>
internal sealed class GraphSampleEvents : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var events = new GraphEventData();
        var diveStart = DateTime.UnixEpoch.AddSeconds(diveLog.DiveLogHeader.Timestamp);
        var secondsBefore = AveloUtil.GetTimestampOffsetOfFirstSample(diveLog, diveLogRecords);
        foreach (var record in diveLogRecords)
        {
            if (record.RawBytes is not [0x30, ..]) continue;

            if (TagInfoEvent.ParseTagInfoEvent(record.RawBytes) is { } tag)
                events.EventDataObjectList.Add(new((tag.TimeStamp - diveStart).TotalSeconds, TextOf(tag)) { TagInfoEvent = tag });
            // Zero is a valid time point; a negative result adds no mark.
            if (DiveLogModeUtils.IsAveloDive(diveLog) && AveloUtil.GetBuoyancyResetTimepoint(diveLog, record) is >= 0 and var reset)
                events.EventDataObjectList.Add(new(reset + secondsBefore, LocalizeHelper.Get("graph/buoyancy_reset")));
        }

        return events;
    }

    private static string TextOf(TagInfoEvent tag)
    {
        var name = TagInfoEvent.TagTypeToFriendlyName(tag.TagType);
        // The disabled value would otherwise show up as a heading of 4294967295°.
        return tag.CompassHeading == TagInfoEvent.COMPASS_DISABLED ? name : $"{name} {tag.CompassHeading}°";
    }
}
