using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class KeptTextTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();

    private string Path => _folder.File("settings");

    public void Dispose()
    {
        _log.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task What_cannot_be_written_now_holds_and_is_written_a_moment_later()
    {
        // No file takes the place of a folder.
        Directory.CreateDirectory(Path);
        KeptText.Write(Path, "metres");
        KeptText.Write(Path, "feet");
        Assert.Equal("feet", KeptText.Read(Path));

        Directory.Delete(Path);
        await Patience.Until(() => File.Exists(Path));
        Assert.Equal("feet", File.ReadAllText(Path));
        Assert.Equal([Path], Directory.GetFiles(_folder.Path));
    }

    [Fact]
    public void At_the_end_nothing_is_left_unwritten()
    {
        Directory.CreateDirectory(Path);
        KeptText.Write(Path, "feet");
        Directory.Delete(Path);
        KeptText.Finish();
        Assert.Equal("feet", File.ReadAllText(Path));
    }

    [Fact]
    public void Only_the_main_thread_waits_for_no_other_program()
    {
        using var loop = new PumpedMainLoop();
        File.WriteAllText(Path, "feet");
        Task<string?> reading;
        using (new FileStream(Path, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            Assert.Contains("Another program is using settings", Assert.Throws<IOException>(() => KeptText.Read(Path)).Message);
            reading = Task.Run(() => KeptText.Read(Path));
        }

        Assert.Equal("feet", loop.PumpUntil(reading));
    }
}
