using Corvane.TestKit;
using static Corvane.Foundation.LogManager;

namespace Corvane.Foundation.Tests;

public class LogManagerTests
{
    [Theory]
    [InlineData(LOGLEVEL.DEBUG, null)]
    [InlineData(LOGLEVEL.GENERAL, "[GENERAL]: text")]
    [InlineData(LOGLEVEL.WARNING, "[WARNING]: text")]
    [InlineData(LOGLEVEL.ERROR, "[ERROR]: text")]
    [InlineData((LOGLEVEL)7, null)]
    public void Lines_carry_their_level_and_debug_lines_are_dropped(LOGLEVEL level, string? expected)
    {
        using var log = new CapturedLog();
        Trace("text", level);
        Assert.Equal(expected, log.Lines.SingleOrDefault(line => line.EndsWith("text", StringComparison.Ordinal)));
    }

    /// <summary>A file's name, for example, could clear the terminal, or write over the line.</summary>
    [Fact]
    public void A_terminal_finds_nothing_to_obey()
    {
        using var log = new CapturedLog();
        Trace("a\e[2J\u009B1m\b🐟\rb\r\n\tc", LOGLEVEL.ERROR);
        Assert.Contains("[ERROR]: a[2J1m🐟b\r\n\tc", log.Lines);
    }

    [Fact]
    public void A_log_that_cannot_be_written_stops_nobody()
    {
        using var log = new CapturedLog();
        Sink = (_, _) => throw new IOException();
        Trace(null, LOGLEVEL.ERROR);
    }
}
