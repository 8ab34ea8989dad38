using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class WholeFileTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void New_content_replaces_the_old()
    {
        var path = _folder.File("settings");
        WholeFile.WriteText(path, "a longer text that was there before");
        WholeFile.WriteText(path, "tiefer");

        Assert.Equal("tiefer", File.ReadAllText(path));
        Assert.Equal([path], Directory.GetFiles(_folder.Path));
    }

    [Fact]
    public void A_write_that_fails_half_way_leaves_the_old_file_alone()
    {
        var path = _folder.File("settings");
        WholeFile.WriteText(path, "old");

        Assert.Throws<InvalidOperationException>(() => WholeFile.Write(path, file =>
        {
            file.Write("ne"u8);
            throw new InvalidOperationException();
        }));

        Assert.Equal("old", File.ReadAllText(path));
        Assert.Equal([path], Directory.GetFiles(_folder.Path));
    }
}
