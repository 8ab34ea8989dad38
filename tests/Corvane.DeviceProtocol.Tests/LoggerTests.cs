/*
 * Checks Logger by swapping Console.Out, which the whole process shares, for a string; the pattern
 * spans the entire output, so a written Debug line fails it.
 */
namespace Corvane.DeviceProtocol.Tests;

public class LoggerTests
{
    [Fact]
    public void Only_what_matters_is_written_each_on_its_line()
    {
        var former = Console.Out;
        using var written = new StringWriter();
        Console.SetOut(written);
        try
        {
            Logger.Debug("quiet");
            Logger.Info("heard");
        }
        finally
        {
            Console.SetOut(former);
        }

        Assert.Matches(@"^\[\d\d:\d\d:\d\d\.\d{3}\] \[INFO \]  heard\r?\n$", written.ToString());
    }
}
