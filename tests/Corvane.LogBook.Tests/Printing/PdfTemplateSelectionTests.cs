/*
 * Checks how PdfTemplateSelection remembers the chosen page, takes in a diver's own template and
 * copies the shipped ones out. Preferences carry the choice from one selection object to the next,
 * so a test builds a new object to see what was stored. ScriptedPorts answers for the file and
 * folder dialogs and collects the alerts, so paths have to be scripted before the call that asks
 * for them.
 */
using Corvane.LogBook.Printing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Printing;

public sealed class PdfTemplateSelectionTests : IDisposable
{
    private const int Custom = 4;

    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly ScriptedPorts _ports = new();

    public void Dispose()
    {
        _ports.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    /// <summary>
    /// Out of range goes to the nearest end: -1 gives 0 and 99 gives 4. There no file has been
    /// chosen yet, so File.Exists gets null and returns false.
    /// </summary>
    [Theory]
    [InlineData(-1, 0)]
    [InlineData(1, 1)]
    [InlineData(99, Custom)]
    public void The_page_is_remembered_as_far_as_it_still_exists(int stored, int shown)
    {
        Preferences.SetInt("PDFPreviousSelectionIndex", stored);
        var selection = new PdfTemplateSelection();
        Assert.Equal(shown, selection.SelectedOptionIndex);
        Assert.Equal(shown != Custom, File.Exists(selection.TemplatePath));
    }

    [Fact]
    public async Task A_file_that_is_no_template_is_refused_and_the_former_one_stays()
    {
        var selection = new PdfTemplateSelection { SelectedOptionIndex = Custom };
        Assert.Null(selection.TemplatePath);
        var mine = new TemplateFile().Field("site", 0, 0, 50, 10).Save(_folder.File("mine.pdf"));
        await Choose(mine);
        File.WriteAllText(_folder.File("letter.pdf"), "Dear diver");
        await Choose(_folder.File("letter.pdf"));

        Assert.Equal("letter.pdf\n\nIt is no PDF, or it is damaged.", DisplayText.Plain(Assert.Single(_ports.Alerts).Text));
        // The exclusive stream stays open until Choose has ended, so the file is refused for being
        // in use before its content matters.
        using (new FileStream(_folder.File("letter.pdf"), FileMode.Open, FileAccess.ReadWrite, FileShare.None)) await Choose(_folder.File("letter.pdf"));
        Assert.StartsWith("Another program is using letter.pdf.", DisplayText.Plain(_ports.Alerts[^1].Text));
        Assert.Equal(mine, selection.TemplatePath);
        Assert.EndsWith("mine.pdf", selection.CustomTemplateName);
        Assert.Equal((Custom, mine), (new PdfTemplateSelection().SelectedOptionIndex, new PdfTemplateSelection().TemplatePath));
        File.Delete(mine);
        // A remembered file is looked for again by a new selection, so a deleted one gives no
        // path.
        Assert.Null(new PdfTemplateSelection().TemplatePath);

        async Task Choose(string path)
        {
            _ports.ChosenPaths = [path];
            await selection.ChooseTemplateFile();
        }
    }

    [Fact]
    public async Task A_copy_that_the_diver_has_changed_stays()
    {
        _ports.ChosenPaths = [_folder.Path];
        await PdfTemplateSelection.CopyTemplates();
        File.WriteAllText(_folder.File("CorvaneA4_4tx_custom.pdf"), "mine");
        await PdfTemplateSelection.CopyTemplates();
        // The second copy finds "mine" under the first name and writes "(2)"; the third finds that
        // one unchanged and adds nothing, which leaves five files. In ordinal order the blank of "
        // (2)" comes before the dot.
        await PdfTemplateSelection.CopyTemplates();

        Assert.Equal(
            ["CorvaneA4_4tx_custom (2).pdf", "CorvaneA4_4tx_custom.pdf", "CorvaneBinder_4tx_custom.pdf", "CorvaneLetter_4tx_custom.pdf", "CorvanePersonal_4tx_custom.pdf"],
            Directory.GetFiles(_folder.Path).Select(file => Path.GetFileName(file)).Order(StringComparer.Ordinal));
        Assert.Equal("mine", File.ReadAllText(_folder.File("CorvaneA4_4tx_custom.pdf")));
    }

    [Fact]
    public async Task A_copy_that_fails_is_named()
    {
        _ports.ChosenPaths = [_folder.File("gone")];
        await PdfTemplateSelection.CopyTemplates();
        Assert.StartsWith("Letter (Default): ", Assert.Single(_ports.Alerts).Text);
    }
}
