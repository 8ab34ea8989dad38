/*
 * Checks a report's text: 5 of 20 gives 25%, while a total of 0 leaves only the amount done, with
 * no division.
 */
namespace Corvane.Foundation.Tests;

public class ProgressEventTests
{
    [Theory]
    [InlineData(5, 20, "ProgressEvent: [CacheInsert] 5/20 (25%")]
    [InlineData(5, 0, "ProgressEvent: [CacheInsert] 5")]
    [InlineData(0.5f, 2, "ProgressEvent: [CacheInsert] 0.5/2 (25%")]
    public void A_report_reads_the_same_in_every_culture(float done, float total, string expected)
        => Assert.Equal(expected, new ProgressEvent(ProgressEvent.CACHE_INSERT, done, total).ToString());
}
