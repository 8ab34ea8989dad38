/*
 * Checks the server-corrected time against the loop's clock, which starts at noon. The offset is
 * static, so it is put back to 0 even after a failure.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class RemoteDateTimeTests
{
    /// <summary>
    /// The result is rounded to whole milliseconds: 4000 ticks are 0.4 ms and vanish, 6000 are 0.6
    /// ms and count as 1.
    /// </summary>
    [Theory]
    [InlineData(0, 0, "12:00:00.0000000")]
    [InlineData(0, 1500, "12:00:01.5000000")]
    [InlineData(4000, -1000, "11:59:59.0000000")]
    [InlineData(6000, -1000, "11:59:59.0010000")]
    public void Now_is_the_devices_time_plus_the_servers_offset_in_whole_milliseconds(int ticks, long offset, string expected)
    {
        using var loop = new PumpedMainLoop();
        loop.Advance(TimeSpan.FromTicks(ticks));
        RemoteDateTime.SetOffsetMs(offset);
        try
        {
            Assert.Equal("2024-06-01T" + expected + "Z", RemoteDateTime.UtcNow.ToString("O"));
        }
        finally
        {
            RemoteDateTime.SetOffsetMs(0);
        }
    }
}
