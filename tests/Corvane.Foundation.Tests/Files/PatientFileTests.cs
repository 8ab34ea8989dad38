using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class PatientFileTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();

    private string Path => _folder.File("settings");

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void Only_what_the_system_calls_missing_is_absent()
    {
        using var loop = new PumpedMainLoop();
        Assert.True(PatientFile.ReadText(Path).IsAbsent);
        Assert.True(PatientFile.ReadBytes(_folder.File("none/settings")).IsAbsent);
        Assert.Equal("metres", PatientFile.ReadText(Path).Or("metres"));

        File.WriteAllText(Path, "feet");
        Assert.Equal("feet", PatientFile.ReadText(Path).Or("metres"));
        using (new FileStream(Path, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            var held = PatientFile.ReadText(Path);
            Assert.False(held.IsFound || held.IsAbsent);
            Assert.Contains("Another program is using settings", Assert.Throws<IOException>(() => held.Or("metres")).Message);
        }

        // A folder is there, too, but nothing that can be read as a file.
        Assert.Throws<UnauthorizedAccessException>(() => PatientFile.ReadText(_folder.Path).Or("metres"));
    }

    [Fact]
    public async Task Reading_and_copying_wait_for_a_held_file_and_get_on_with_one_that_is_written()
    {
        File.WriteAllText(Path, "feet");
        var held = new FileStream(Path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        var reading = Task.Run(() => PatientFile.ReadText(Path));
        var copying = Task.Run(() => PatientFile.Copy(Path, _folder.File("copy")));
        await Task.Delay(100);
        Assert.False(reading.IsCompleted || copying.IsCompleted);

        held.Dispose();
        using var writing = new FileStream(Path, FileMode.Open, FileAccess.Write, FileShare.ReadWrite);
        Assert.Equal("feet", (await reading).ValueOrDefault);
        await copying;
        Assert.Equal("feet", File.ReadAllText(_folder.File("copy")));
    }
}
