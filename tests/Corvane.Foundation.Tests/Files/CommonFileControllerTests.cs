/*
 * Checks copying a folder with everything in it and handing a finished file to the diver. The copy
 * tests work on real files in a temporary folder and look at the returned list of failures;
 * SaveFile is driven through ScriptedPorts, which plays the file chooser and records the alerts.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class CommonFileControllerTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();

    public void Dispose()
    {
        _ports.Dispose();
        _log.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void A_folder_is_copied_with_all_in_it_and_only_its_own_files_get_new_names()
    {
        Write("new", "from", "a.txt");
        Write("new", "from", "deep", "b.txt");
        Write("old", "to", "a.txt.bak");

        // The function renames files at the top only; deep/b.txt keeps its name. The old a.txt.bak
        // is overwritten, and an empty result means that nothing failed.
        Assert.Empty(CommonFileController.CopyDirectory(_folder.File("from"), _folder.File("to"), path => path + ".bak"));

        Assert.Equal(["new", "new"], new[] { _folder.File("to", "a.txt.bak"), _folder.File("to", "deep", "b.txt") }.Select(File.ReadAllText));
    }

    [Fact]
    public void What_could_not_be_copied_is_named_and_the_rest_is_copied()
    {
        Write("x", "from", "a.txt");
        Write("x", "from", "deep", "b.txt");
        Write("x", "from", "deep", "c.txt");
        // A folder with the name of the target file makes the copy of that file fail.
        Directory.CreateDirectory(_folder.File("to", "a.txt"));
        Directory.CreateDirectory(_folder.File("to", "deep", "b.txt"));

        var missing = CommonFileController.CopyDirectory(_folder.File("from"), _folder.File("to"));

        // The failures are reported by their source paths, those from subfolders included. c.txt
        // shows that a failure does not end the copying in its folder.
        Assert.Equal([_folder.File("from", "a.txt"), _folder.File("from", "deep", "b.txt")], missing);
        Assert.True(File.Exists(_folder.File("to", "deep", "c.txt")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_file_made_for_the_diver_goes_where_he_wants_it(bool isChosen)
    {
        Write("backup", "made", "dives.db");
        // Without a scripted path the chooser counts as cancelled: no file is written and no alert
        // claims success.
        if (isChosen) _ports.ChosenPaths = [_folder.File("mine.db")];

        await CommonFileController.SaveFile(_folder.File("made", "dives.db"), "file/save", "db");

        Assert.Equal(isChosen, File.Exists(_folder.File("mine.db")));
        Assert.Contains("dives.db", Assert.Single(_ports.Choosers));
        Assert.Equal(isChosen ? ["file/export_complete"] : [], _ports.Alerts.Select(alert => alert.Title));
    }

    private void Write(string text, params string[] names)
    {
        // WriteAllText does not create missing folders, so they are made first.
        Directory.CreateDirectory(Path.GetDirectoryName(_folder.File(names))!);
        File.WriteAllText(_folder.File(names), text);
    }
}
