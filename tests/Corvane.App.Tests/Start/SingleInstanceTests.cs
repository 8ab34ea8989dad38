using Corvane.App.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public class SingleInstanceTests
{
    [Fact]
    public void A_second_start_calls_the_first_window_and_a_start_after_the_end_opens_its_own()
    {
        using var loop = new PumpedMainLoop();
        using var folder = new TemporaryFolder();
        using var other = new TemporaryFolder();
        var calls = 0;
        using (var first = SingleInstance.TryBecome(folder.Path))
        {
            _ = first!.Listen(() => calls++);
            Assert.False(loop.PumpUntil(StartElsewhere(folder.Path)));
            loop.PumpUntil(() => calls == 1);
            Assert.True(loop.PumpUntil(StartElsewhere(other.Path)));
        }

        Assert.True(loop.PumpUntil(StartElsewhere(folder.Path)));
    }

    private static Task<bool> StartElsewhere(string dataFolder) => Task.Run(() =>
    {
        using var instance = SingleInstance.TryBecome(dataFolder);
        return instance is not null;
    });
}
