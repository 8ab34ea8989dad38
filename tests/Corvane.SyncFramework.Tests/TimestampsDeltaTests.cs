/*
 * Tests the map of field names to modification times: merging, the round trip through JSON, and
 * the names that a new map starts with.
 */
namespace Corvane.SyncFramework.Tests;

public class TimestampsDeltaTests
{
    [Fact]
    public void A_merge_keeps_the_later_time_of_each_field_and_their_order()
    {
        // b takes 9 from the second map, a keeps 7 from the first, and c, which only the second
        // has, is appended.
        var merged = TimestampsDelta.Merge(new() { ["b"] = 5, ["a"] = 7 }, new() { ["c"] = 1, ["b"] = 9, ["a"] = 2 });

        Assert.Equal("""{"b":9,"a":7,"c":1}""", merged.ToJson());
        Assert.Equal(merged, merged.ToJson().FromJson<TimestampsDelta>()!);
        Assert.Equal(merged, merged.Merge(null));
    }

    [Fact]
    public void A_new_map_names_every_member_as_it_is_synced()
        => Assert.Equal(["Name", "model_version", "created_at", "modified_at"], TimestampsDelta.Create<Site>(1).Keys);

    private sealed class Site : OrreryObject
    {
        public string? Name { get; set; }
    }
}
