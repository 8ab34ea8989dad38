/*
 * Checks what CVCFileBrowser passes to the system's file choosers and what it makes of their
 * answer. ScriptedPorts records each chooser as title, name, kinds and folder, joined by bars, and
 * answers with ChosenPaths. When saving, the chosen path may still change: a missing extension is
 * added, and a number if that file exists.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class CVCFileBrowserTests
{
    [Fact]
    public async Task Choosers_get_their_folder_name_and_kinds_and_cancelling_is_a_result()
    {
        using var ports = new ScriptedPorts { ChosenPaths = ["a.uddf", "b.uddf"] };
        var folder = Path.Combine("Logs", "2026");

        // The save path is split into folder and name for the chooser. Two paths are scripted, and
        // the single choosers return the first.
        Assert.Equal("a.uddf", (await CVCFileBrowser.SaveFilePanelAsync(Path.Combine(folder, "dive.uddf"), ["uddf", "xml"])).Path);
        Assert.Equal("a.uddf", (await CVCFileBrowser.OpenFilePanelAsync(folder, null, ["uddf", "xml"])).Path);
        Assert.Equal(2, (await CVCFileBrowser.OpenMultipleFilesAsync(null, "Dives", [])).Paths.Count);
        Assert.Equal("a.uddf", (await CVCFileBrowser.OpenFolderPanelAsync("Folder", folder)).Path);
        // Where no title was given, the localized default appears.
        Assert.Equal(
            [$"{LocalizeHelper.Get("file/save")}|dive.uddf|uddf;xml|{folder}", $"{LocalizeHelper.Get("file/open_file")}||uddf,xml|{folder}", "Dives|||", $"Folder|||{folder}"],
            ports.Choosers);

        // No chosen path means that the diver cancelled; Path is then empty, not null.
        ports.ChosenPaths = [];
        var none = await CVCFileBrowser.OpenFilePanelAsync(null, null, []);
        Assert.Equal((true, ""), (none.IsCanceled, none.Path));
        Assert.True((await CVCFileBrowser.OpenMultipleFilesAsync(null, null, [])).IsCanceled);
    }

    [Fact]
    public async Task A_name_without_its_extension_gets_it_and_replaces_no_other_file()
    {
        using var folder = new TemporaryFolder();
        using var ports = new ScriptedPorts { ChosenPaths = [folder.File("dives")] };

        Assert.Equal(folder.File("dives.db"), (await CVCFileBrowser.SaveFilePanelAsync("", ["db"])).Path);
        // The chooser only knew of "dives", so the file that the added extension leads to must be
        // kept.
        File.WriteAllText(folder.File("dives.db"), "");
        Assert.Equal(folder.File("dives (2).db"), (await CVCFileBrowser.SaveFilePanelAsync("", ["db"])).Path);
    }

    /// <summary>
    /// Path.GetExtension would see ".2026" as an extension. As it is not among the allowed kinds,
    /// the first kind is added. Case does not matter, and the second kind counts as well.
    /// </summary>
    [Theory]
    [InlineData("Egypt 1.5.2026", "Egypt 1.5.2026.pdf")]
    [InlineData("Egypt 1.5.2026.PDF", "Egypt 1.5.2026.PDF")]
    [InlineData("egypt.uddf", "egypt.uddf")]
    public async Task Only_an_extension_that_is_allowed_counts_as_one(string typed, string saved)
    {
        using var folder = new TemporaryFolder();
        using var ports = new ScriptedPorts { ChosenPaths = [folder.File(typed)] };
        Assert.Equal(folder.File(saved), (await CVCFileBrowser.SaveFilePanelAsync("", ["pdf", "uddf"])).Path);
    }
}
