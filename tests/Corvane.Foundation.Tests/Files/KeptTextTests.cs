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
        Assert.Equal("feet", KeptText.Read(Path).Value);

        Directory.Delete(Path);
        await Patience.Until(() => File.Exists(Path));
        Assert.Equal("feet", File.ReadAllText(Path));
        Assert.Equal([Path], Directory.GetFiles(_folder.Path));
    }

    /// <summary>What is forgotten must not be known again, such as who was signed in.</summary>
    [Fact]
    public async Task What_is_written_while_the_disk_is_away_lies_there_when_it_is_back()
    {
        var (folder, file) = (_folder.File("disk"), _folder.File("disk", "users", "ines"));
        Directory.CreateDirectory(_folder.File("disk", "users"));
        KeptText.Write(file, "signed in");
        PersistentData.Folder = folder;
        try
        {
            Directory.Move(folder, _folder.File("away"));
            KeptText.Write(file, "signed out");
            await Task.Delay(500);
            Directory.Move(_folder.File("away"), folder);
            await Patience.Until(() => File.ReadAllText(file) == "signed out");
        }
        finally
        {
            PersistentData.Folder = null;
        }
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
    public void Nothing_is_written_over_what_could_not_be_read()
    {
        using var loop = new PumpedMainLoop();
        File.WriteAllText(Path, "feet");
        using (new FileStream(Path, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Assert.True(KeptText.Read(Path).IsUnreadable);
        KeptText.Write(Path, "metres");
        Assert.Equal("feet", File.ReadAllText(Path));

        Assert.Equal("feet", KeptText.Read(Path).Value);
        KeptText.Write(Path, "fathoms");
        Assert.Equal("fathoms", File.ReadAllText(Path));

        // What has been read once is known, and what changes about it waits until the file is free.
        using (new FileStream(Path, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Assert.True(KeptText.Read(Path).IsUnreadable);
        KeptText.Write(Path, "metres");
        Assert.Equal("metres", File.ReadAllText(Path));
    }

    [Fact]
    public void What_makes_no_sense_is_kept_and_stays_where_it_is_while_it_cannot_be()
    {
        File.WriteAllText(Path, "f\0et");
        Directory.CreateDirectory(Path + ".damaged");
        Assert.ThrowsAny<Exception>(() => KeptText.SetAside(Path));
        KeptText.Write(Path, "metres");
        Assert.Equal("f\0et", File.ReadAllText(Path));

        Directory.Delete(Path + ".damaged");
        KeptText.SetAside(Path);
        Assert.Equal("f\0et", File.ReadAllText(Path + ".damaged"));
    }
}
