using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Takes the values of one series from a dive's samples, in the diver's units. It keeps nothing from dive to dive.</summary>
public interface ICreateGraphDataPoints
{
    /// <param name="diveLog">The dive with its header.</param>
    /// <param name="diveLogRecords">The samples, and between them records that are kept as raw bytes.</param>
    /// <param name="told">What the dive tells, for all series of the dive.</param>
    GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told);
}
