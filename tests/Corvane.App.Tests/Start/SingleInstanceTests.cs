/*
 * Checks that a data folder belongs to one running instance at a time, and that a later start
 * calls the first window and hands its link over. `TryBecome` gives an instance to the first
 * caller and null to others until that instance is disposed. `StartElsewhere` plays the later
 * start on another thread while the test pumps the main loop, on which the first instance hears of
 * it. The remaining tests cover the command line and the Linux desktop entry through which links
 * arrive.
 */
using Corvane.App.Machine;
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
        TemporaryFolder.Link(_folder.File("link"), _folder.File("dives"));
        // One folder in three spellings: plain, with a separator at the end, and through a link.
        // All have to lead to the same instance.
        string[] spellings = [_folder.File("dives"), _folder.File("dives") + Path.DirectorySeparatorChar, _folder.File("link")];
        var calls = 0;
        using (var first = SingleInstance.TryBecome(spellings[0], null, out _))
        {
            _ = first!.Listen(() => calls++);
            for (var i = 0; i < spellings.Length; i++)
            {
                Assert.False(loop.PumpUntil(StartElsewhere(spellings[i])));
                loop.PumpUntil(() => calls == i + 1);
            }

            // The first instance is still alive here, so this shows that it blocks its own folder
            // only.
            Assert.True(loop.PumpUntil(StartElsewhere(_folder.File("others"))));
        }

        Assert.True(loop.PumpUntil(StartElsewhere(spellings[0])));
    }

    [Fact]
    public void The_link_that_leads_to_a_second_start_is_handed_to_the_first_window()
    {
        const string Link = "cvc://cvoauth#access_token=Müller%3D&state=1";
        using var loop = new PumpedMainLoop();
        var (calls, links) = (0, new List<string>());
        using var first = SingleInstance.TryBecome(_folder.Path, null, out _);
        _ = first!.Listen(() => calls++, links.Add);
        foreach (var link in new[] { null, Link })
            Assert.False(loop.PumpUntil(StartElsewhere(_folder.Path, link)));
        loop.PumpUntil(() => links.Count > 0);
        // Both starts count as a call, which makes 2, but only the second adds a link. It arrives
        // unchanged, with `ü` as it is and `%3D` still encoded.
        Assert.Equal((2, Link), (calls, Assert.Single(links)));
    }

    /// <summary>On Linux and macOS a pipe is a file. At the end nothing runs on the main thread any more that could remove it.</summary>
    [Fact]
    public void The_end_leaves_nothing_in_the_systems_temporary_folder()
    {
        using var loop = new PumpedMainLoop();
        string pipe;
        using (var instance = SingleInstance.TryBecome(_folder.Path, null, out _))
        {
            _ = instance!.Listen(() => { });
            // The file holds the number in decimal and the pipe's name has it in hexadecimal, so
            // 255 would become `ff`. Outside Windows, .NET keeps a named pipe as a file with this
            // prefix in the temporary folder.
            pipe = Path.Combine(Path.GetTempPath(), $"CoreFxPipe_Corvane-{long.Parse(File.ReadAllText(_folder.File("program.id"))):x}");
            Assert.Equal(!OperatingSystem.IsWindows(), File.Exists(pipe));
        }

        Assert.False(File.Exists(pipe));
    }

    /// <summary>
    /// Reading ends at the link: in the first row `--data /elsewhere --help` leaves no trace in the
    /// result. In the third row `--data` has no value and is passed over.
    /// </summary>
    [Theory]
    [InlineData("--size 800x600 cvc://cvoauth#a=1 --data /elsewhere --help", "cvc://cvoauth#a=1")]
    [InlineData("--size 800x600", null)]
    [InlineData("--size 800x600 --data", null)]
    public void What_stands_behind_a_link_is_no_option(string commandLine, string? link)
        => Assert.Equal(new StartOptions(new(800, 600), Link: link), StartOptions.Read(commandLine.Split(' ')));

    /// <summary>
    /// Two layers of escaping meet here: a quote inside the argument gets a backslash, which is
    /// then doubled for the entry's value. A single backslash therefore ends up as four, and `%` is
    /// doubled because it introduces field codes such as `%u`.
    /// </summary>
    [Fact]
    public void A_desktop_entry_starts_the_program_whatever_is_in_its_path()
        => Assert.Contains(
            """Exec="/opt/100%% dive/Corvane" --data "/home/a \\"b\\"/\\$x\\\\y" %u""",
            LinkScheme.DescribeForLinux("cvc", ["/opt/100% dive/Corvane", "--data", """/home/a "b"/$x\y"""]),
            StringComparison.Ordinal);

    [Fact]
    public void A_folder_that_takes_no_files_can_be_used_all_the_same()
    {
        using var log = new CapturedLog();
        // A file stands where the folder should be, so nothing can be created below it.
        File.WriteAllText(_folder.File("taken"), "");
        using var instance = SingleInstance.TryBecome(_folder.File("taken"), null, out _);
        Assert.NotNull(instance);
    }

    private static Task<bool> StartElsewhere(string dataFolder, string? link = null) => Task.Run(() =>
    {
        // Disposed at once, so that a start that succeeded does not keep the folder from the next
        // one.
        using var instance = SingleInstance.TryBecome(dataFolder, link, out _);
        return instance is not null;
    });
}
