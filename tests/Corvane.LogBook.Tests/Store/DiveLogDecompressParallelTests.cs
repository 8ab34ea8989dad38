/*
 * Decodes three native logs with DiveLogDecompressParallel, which gets chunks of ids and a
 * function that supplies their rows and details from memory. The row and detail objects are shared
 * by the runs within a test and are brought up to date in place, so a second Decode sees what the
 * first has changed.
 */
using System.Collections.Concurrent;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

public class DiveLogDecompressParallelTests
{
    private readonly log_data[] _rows =
    [
        .. new[] { SampleDives.TrimixWreck(), SampleDives.KelpForest(), SampleDives.UnderIce() }
            .Select(dive => LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(dive), "log", createdUnixTime: 1).Row),
    ];

    private readonly Dictionary<string, DiveLogDetails> _details = [];

    public DiveLogDecompressParallelTests()
    {
        // The date is 1,767,312,000 in Unix seconds, which the placeholder of a damaged log must
        // take as its time.
        foreach (var row in _rows) _details[row.log_id] = new(row.log_id) { DiveDate = new(2026, 1, 2, 0, 0, 0, DateTimeKind.Utc) };
    }

    [Fact]
    public async Task A_damaged_log_stays_visible_and_stops_no_other()
    {
        // The middle row is damaged, so that there is a good one on either side whose place could
        // shift.
        _rows[1].data_bytes_1 = [.. _rows[1].data_bytes_1![..500]];
        var progress = new ConcurrentBag<int>();
        var decoded = await Decode(progress.Add);

        Assert.Equal(_rows.Select(row => row.log_id), decoded.Dives.Select(dive => dive.DiveID));
        Assert.Equal([_rows[1].log_id], decoded.FailedIds);
        var placeholder = decoded.Dives[1];
        Assert.Equal((FinalLog.UNKNOWN_PRODUCT, 1_767_312_000u), (placeholder.FinalLog.Product, placeholder.DiveLogHeader.Timestamp));
        Assert.Same(_details[_rows[1].log_id], placeholder.DiveLogDetails);
        // The damaged log is counted too. The calls may come in any order, so only the largest
        // number is checked.
        Assert.Equal(3, progress.Max());
    }

    [Fact]
    public async Task Rows_and_details_are_brought_up_to_date_once_and_samples_are_let_go()
    {
        var first = await Decode();
        Assert.Equal((_rows.Length, _rows.Length), (first.ChangedRows.Count, first.ChangedDetails.Count));
        // Being brought up to date is no edit: both times stay at 1.
        Assert.All(_rows, row => Assert.Equal((5u, 1u, 1u), (row.table_version, row.created_unixtime, row.modified_unixtime)));
        Assert.All(first.Dives, dive => Assert.Empty(dive.DiveLogSamples));

        // The same objects go in again, now at version 5, so nothing is left to change.
        var second = await Decode();
        Assert.Equal((0, 0), (second.ChangedRows.Count, second.ChangedDetails.Count));
        Assert.Equal(first.Dives.Select(dive => dive.InterpretedLogData.ToJson()), second.Dives.Select(dive => dive.InterpretedLogData.ToJson()));
        Assert.Contains("\"BG\"", second.Dives[0].DiveLogDetails.TankProfileData.Value);
    }

    [Fact]
    public async Task Nothing_comes_of_a_cancelled_load()
    {
        using var cancellation = new CancellationTokenSource();
        // Cancels at the first progress call. The task ends with an empty result and does not
        // throw.
        var decoded = await Decode(_ => cancellation.Cancel(), cancellation.Token);
        Assert.Empty(decoded.Dives);
    }

    private Task<DecodedDives> Decode(Action<int>? progress = null, CancellationToken cancellation = default) => DiveLogDecompressParallel.ComputeDiveLogsAsync(
        [.. _rows.Select(row => row.log_id).Chunk(2)],
        ids => new([.. _rows.Where(row => ids.Contains(row.log_id))], _details),
        progress,
        cancellation);
}
