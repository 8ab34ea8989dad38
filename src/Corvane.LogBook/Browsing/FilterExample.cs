using System.Globalization;

namespace Corvane.LogBook.Browsing;

/// <summary>An example of a search: the filter, and the key of the text that describes it in plain words.</summary>
public sealed record FilterExample(string Words, string Filter)
{
    /// <summary>One for each thing that the search box understands beyond plain words.</summary>
    public static IReadOnlyList<FilterExample> All =>
    [
        new("dive_list/example_deep", "DiveLogFooter.MaxDiveDepth > 30"),
        new("dive_list/example_long", "DiveLogFooter.DiveTimeInSeconds > 3600"),
        new("dive_list/example_deep_and_short", "DiveLogFooter.MaxDiveDepth > 30 and not DiveLogFooter.DiveTimeInSeconds > 2700"),
        new("dive_list/example_buddy", "DiveLogDetails.Buddy.Value contains Mia"),
        new("dive_list/example_this_year", $"DiveLogDetails.DiveDate > {MachinePorts.Clock.GetLocalNow().Year.ToString(CultureInfo.InvariantCulture)}-01-01"),
    ];
}
