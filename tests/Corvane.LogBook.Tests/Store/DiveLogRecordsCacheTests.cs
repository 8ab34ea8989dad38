/*
 * Checks which samples DiveLogRecordsCache keeps, by giving it a reader that notes the ids it is
 * asked for. An id in _read means that the cache did not have its samples.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Tests.Store;

public class DiveLogRecordsCacheTests
{
    private readonly List<string> _read = [];
    private readonly DiveLogRecordsCache _cache;

    public DiveLogRecordsCacheTests() => _cache = new(id =>
    {
        _read.Add(id);
        // The log is replaced just when its samples are read.
        if (id == "replaced" && _read.Count == 1) _cache!.Remove([id]);
        return id == "unreadable" && _read.Count == 1 ? DiveLog.UnreadableSamples : [new DiveLogSample()];
    });

    [Fact]
    public void The_dive_looked_at_longest_ago_makes_room()
    {
        // The 51 reads are those of ids 0 to 50, so 0 was still held. Looking at it again makes 1
        // the oldest, and "new" pushes that out.
        for (var i = 0; i <= DiveLogRecordsCache.DEFAULT_MAX_CAPACITY; i++) _cache.GetRawDiveLogRecords($"{i}");
        Assert.Same(_cache.GetRawDiveLogRecords("0"), _cache.GetRawDiveLogRecords("0"));
        Assert.Equal(51, _read.Count);

        _cache.GetRawDiveLogRecords("new");
        _read.Clear();
        foreach (var id in (string[])["0", "2", "new", "1"]) _cache.GetRawDiveLogRecords(id);
        Assert.Equal(["1"], _read);
    }

    /// <summary>A log can't be read while the disk is away, either.</summary>
    [Theory]
    [InlineData("replaced")]
    [InlineData("unreadable")]
    public void Samples_of_a_log_that_is_replaced_or_unreadable_are_not_kept(string id)
    {
        // The first result is not kept, the second call reads again, and the third is answered
        // from the cache.
        for (var i = 0; i < 3; i++) _cache.GetRawDiveLogRecords(id);
        Assert.Equal(2, _read.Count);
    }
}
