using Corvane.App.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public sealed class SingleInstanceTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void A_second_start_calls_the_first_window_and_a_start_after_the_end_opens_its_own()
    {
        using var loop = new PumpedMainLoop();
        Directory.CreateSymbolicLink(_folder.File("link"), _folder.File("dives"));
        string[] spellings = [_folder.File("dives"), _folder.File("dives") + Path.DirectorySeparatorChar, _folder.File("link")];
        var calls = 0;
        using (var first = SingleInstance.TryBecome(spellings[0]))
        {
            _ = first!.Listen(() => calls++);
            for (var i = 0; i < spellings.Length; i++)
            {
                Assert.False(loop.PumpUntil(StartElsewhere(spellings[i])));
                loop.PumpUntil(() => calls == i + 1);
            }

            Assert.True(loop.PumpUntil(StartElsewhere(_folder.File("others"))));
        }

        Assert.True(loop.PumpUntil(StartElsewhere(spellings[0])));
    }

    [Fact]
    public void A_folder_that_takes_no_files_can_be_used_all_the_same()
    {
        using var log = new CapturedLog();
        File.WriteAllText(_folder.File("taken"), "");
        using var instance = SingleInstance.TryBecome(_folder.File("taken"));
        Assert.NotNull(instance);
    }

    private static Task<bool> StartElsewhere(string dataFolder) => Task.Run(() =>
    {
        using var instance = SingleInstance.TryBecome(dataFolder);
        return instance is not null;
    });
}
