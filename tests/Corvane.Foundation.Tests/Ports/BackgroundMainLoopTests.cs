namespace Corvane.Foundation.Tests;

public class BackgroundMainLoopTests
{
    [Fact]
    public async Task What_awaits_on_the_main_thread_goes_on_there()
    {
        var loop = new BackgroundMainLoop();
        var wasThere = new TaskCompletionSource<bool>();
        loop.Post(async () =>
        {
            await loop.NextFrame();
            var afterFrame = loop.IsMainThread;
            await loop.Delay(TimeSpan.FromMilliseconds(1));
            wasThere.SetResult(afterFrame && loop.IsMainThread);
        });
        Assert.True(await wasThere.Task);
    }
}
