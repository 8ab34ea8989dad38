/*
 * Checks that moving dives to another day or time replaces only that half of their start. Two
 * dives on different days lie in a MemoryCache, whose Saved list shows which of them were written.
 */
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class DiveEditsTests
{
    private readonly DiveLog _morning = Dive("1", new DateTime(2026, 5, 12, 9, 10, 44));
    private readonly DiveLog _afternoon = Dive("2", new DateTime(2026, 5, 13, 14, 30, 5));
    private readonly MemoryCache _cache;

    public DiveEditsTests() => _cache = new MemoryCache(_morning, _afternoon);

    [Fact]
    public void Dives_that_move_to_another_day_keep_their_time_of_day()
    {
        DiveEdits.SetDate(_cache, ["1", "2"], new DateTime(2026, 3, 3));
        Assert.Equal((new DateTime(2026, 3, 3, 9, 10, 44), new DateTime(2026, 3, 3, 14, 30, 5)), Starts);
    }

    [Fact]
    public void Dives_that_move_to_another_time_keep_their_day_and_one_that_began_then_stays()
    {
        DiveEdits.SetTimeOfDay(_cache, ["1", "2"], new TimeSpan(9, 10, 0));
        Assert.Equal((new DateTime(2026, 5, 12, 9, 10, 44), new DateTime(2026, 5, 13, 9, 10, 0)), Starts);
        // The morning dive began at 09:10:44, within the wanted minute, so it keeps its seconds
        // and is not saved. The other goes from 14:30:05 to 09:10:00.
        Assert.Same(_afternoon.DiveLogDetails, Assert.Single(_cache.Saved));
    }

    private (DateTime, DateTime) Starts => (_morning.DiveLogDetails.DiveDate, _afternoon.DiveLogDetails.DiveDate);

    private static DiveLog Dive(string id, DateTime start) => new() { DiveID = id, DiveLogDetails = new DiveLogDetails(id) { DiveDate = start } };
}
