using System.IO.Compression;
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class FileUtilTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();

    public void Dispose()
    {
        _log.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void An_archive_is_unpacked_right_into_the_folder()
    {
        var zip = Archive(("a/dive.cvlogzp", "first"), ("b/dive.cvlogzp", "second"), ("__MACOSX/.DS_Store", ""), (@"..\..\escaped.txt", "kept in"), ("empty/", ""));
        var target = Directory.CreateDirectory(_folder.File("dives")).FullName;

        Assert.True(FileUtil.DecompressZipFile(target, zip));

        Assert.Equal(["dive.cvlogzp", "escaped.txt"], Directory.GetFileSystemEntries(target).Select(Path.GetFileName).Order(StringComparer.Ordinal));
        Assert.Equal("second", File.ReadAllText(Path.Combine(target, "dive.cvlogzp")));
    }

    [Fact]
    public void A_damaged_archive_is_not_unpacked()
    {
        var zip = Archive(("dive.cvlogzp", "a dive that is long enough to be damaged"));
        var bytes = File.ReadAllBytes(zip);
        bytes[50] ^= 0xFF;
        File.WriteAllBytes(zip, bytes);

        Assert.False(FileUtil.DecompressZipFile(_folder.Path, zip));

        Assert.Single(_log.Lines, "[GENERAL]: Zip file failed integrity check!");
        Assert.Equal([zip], Directory.GetFiles(_folder.Path));
    }

    [Fact]
    public void What_is_no_archive_or_has_no_target_gives_false()
    {
        var text = _folder.File("text.zip");
        File.WriteAllText(text, "no archive");

        Assert.False(FileUtil.DecompressZipFile(_folder.Path, text));
        Assert.False(FileUtil.DecompressZipFile(_folder.Path, _folder.File("missing.zip")));
        Assert.False(FileUtil.DecompressZipFile(_folder.File("missing"), Archive(("dive", "x"))));
    }

    [Fact]
    public void The_folder_of_the_last_import_is_remembered()
    {
        using var settings = new FreshSettings();
        var dives = Directory.CreateDirectory(_folder.File("Dives 2.0")).FullName;
        try
        {
            Assert.Equal("", FileUtil.LastSavedPath);
            LegacyDesktop.Folder = _folder.Path;
            Assert.Equal("", FileUtil.LastSavedPath);
            var oldLogs = Directory.CreateDirectory(_folder.File("cvlogdata")).FullName;
            Assert.Equal(oldLogs, FileUtil.LastSavedPath);

            FileUtil.SetLastSavedPath(Path.Combine(dives, "dive.uddf"));
            Assert.Equal(dives, FileUtil.LastSavedPath);
        }
        finally
        {
            LegacyDesktop.Folder = null;
        }
    }

    private string Archive(params (string Name, string Content)[] entries)
    {
        var path = _folder.File("archive.zip");
        using var archive = new ZipArchive(File.Create(path), ZipArchiveMode.Create);
        foreach (var (name, content) in entries)
        {
            using var writer = new StreamWriter(archive.CreateEntry(name).Open());
            writer.Write(content);
        }

        return path;
    }
}
