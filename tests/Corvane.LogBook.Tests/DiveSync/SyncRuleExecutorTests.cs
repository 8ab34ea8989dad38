using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class SyncRuleExecutorTests
{
    // Each record is its id, the device that changed it and the hour of the change.
    [Theory]
    [InlineData("", "", "", "")]
    [InlineData("", "bY1 aY1 bY2", "bY2 aY1", "")]
    [InlineData("aX1", "", "", "aX1")]
    [InlineData("aX1 bX2 cX1", "cY1 bY1 aY2 dY1", "aY2 dY1", "bX2 cX1")]
    [InlineData("aX1 bX1", "bX1 aX1", "", "")]
    public void The_latest_change_stands_and_the_first_list_wins_ties(string first, string second, string toFirst, string toSecond)
    {
        var result = SyncRuleExecutor.ExecuteSyncRules(Parse(first), Parse(second));
        Assert.Equal(Parse(toFirst), result.ChangesToBeMadeToList1);
        Assert.Equal(Parse(toSecond), result.ChangesToBeMadeToList2);
    }

    [Fact]
    public void Only_the_first_list_must_not_repeat_an_id()
    {
        Assert.Throws<ArgumentException>(() => SyncRuleExecutor.ExecuteSyncRules(Parse("aX1 aX2"), null));
        Assert.Equal(Parse("aX2"), SyncRuleExecutor.ExecuteSyncRules(null, Parse("aX1 aX2")).ChangesToBeMadeToList1);
    }

    private static List<SyncV3Metadata> Parse(string records)
        => [.. records.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(record => new SyncV3Metadata
        {
            Id = record[..1],
            LastModifiedDevice = record[1..2],
            LastModifiedServerTime = new DateTime(2024, 1, 1, record[2] - '0', 0, 0, DateTimeKind.Utc),
        })];
}
