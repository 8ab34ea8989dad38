/*
 * Checks that DataObjectStore imports data sets by name and converts a value to the type asked for
 * on each Get, and that failures end in the log and a default instead of an exception.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class DataObjectStoreTests
{
    private sealed record Line(double Thickness);

    [Fact]
    public void Shipped_values_are_read_in_the_type_that_is_asked_for()
    {
        var store = new DataObjectStore().Import("Colours");

        Assert.Equal("#4FB5FF", store.Get<string>("depth"));
        Assert.Equal(3, store.Get<int>("width"));
        Assert.Equal(12f, store.Get<float>("steps"));
        // An enum value serves as key here, and the record compares by its content.
        Assert.Equal(new Line(1.5), store.Get<Line>(DayOfWeek.Wednesday));
    }

    [Fact]
    public void A_missing_value_or_data_set_is_logged_and_the_rest_stays()
    {
        using var log = new CapturedLog();
        var store = new DataObjectStore().Import("Missing", "Colours");

        Assert.Equal(0, store.Get<int>("height"));
        // This key exists, but its text is no number, so it counts as missing.
        Assert.Equal(0, store.Get<int>("depth"));
        Assert.Equal(3, store.Get<int>("width"));
        foreach (var missing in new[] { "Missing.json", "[height]", "[depth]" }) Assert.Single(log.Lines, line => line.Contains(missing, StringComparison.Ordinal));
    }
}
