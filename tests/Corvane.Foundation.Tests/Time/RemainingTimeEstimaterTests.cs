/*
 * Feeds progress reports, each a percentage with a time counted from a fixed start, to an
 * estimater and checks the time it says is left. TimeSpan.MaxValue means that there is no
 * estimate.
 */
namespace Corvane.Foundation.Tests;

public class RemainingTimeEstimaterTests
{
    private static readonly DateTime Start = new(2024, 6, 1);
    private readonly RemainingTimeEstimater _estimater = new();

    [Fact]
    public void Five_reports_give_an_estimate()
    {
        for (var i = 0; i < 4; i++) Report(10 * i, 10 * i);
        Assert.Equal(TimeSpan.MaxValue, _estimater.GetEta());
        // The fifth report is the first to give an estimate: 40 percent in 40 seconds leaves 60
        // percent, so 60 seconds.
        Report(40, 40);
        Assert.Equal(TimeSpan.FromSeconds(60), _estimater.GetEta());
    }

    [Fact]
    public void Only_the_last_hundred_reports_count()
    {
        for (var i = 0; i < 50; i++) Report(i, 0);
        // These hundred push out the fifty before them. They end at 49.5 percent, at half a
        // percent a second, so the other 50.5 take 101 seconds.
        for (var i = 50; i < 150; i++) Report(i, (i - 50) / 2.0);
        Assert.Equal(TimeSpan.FromSeconds(101), _estimater.GetEta());
    }

    [Fact]
    public void Work_that_stands_still_has_no_estimate()
    {
        for (var i = 0; i < 10; i++) Report(i, 30);
        Assert.Equal(TimeSpan.MaxValue, _estimater.GetEta());
    }

    private void Report(double seconds, double percent) => _estimater.AddDataPoint(percent, Start.AddSeconds(seconds));
}
