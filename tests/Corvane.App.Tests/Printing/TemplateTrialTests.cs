/*
 * Writes tiny PDF files by hand and checks which of them pass as templates, both through
 * TemplateTrial directly and through the template selection and the PDF export that use it. The
 * constructor points the shared MachinePorts.OwnProgram at the built application, so the trials
 * start that rather than the test host. Dispose puts the shared state back, including the
 * environment variable that one case sets.
 */
using System.Globalization;
using System.Text;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Printing;
using Corvane.TestKit;

namespace Corvane.App.Tests.Printing;

/// <summary>Templates from elsewhere, as the program tries them in a process of its own.</summary>
public sealed class TemplateTrialTests : IDisposable
{
    /// <summary>
    /// Object 3 is the page, so this page tree ends properly.
    /// </summary>
    private const string OnePage = "[3 0 R]";
    /// <summary>
    /// Object 2 is the page tree itself, so a reader that follows its kids comes back to where it
    /// started and never reaches a page.
    /// </summary>
    private const string PagesThatNameThemselves = "[2 0 R]";
    private const string InvariantSwitch = "DOTNET_SYSTEM_GLOBALIZATION_INVARIANT";

    /// <summary>As it was built: beside the tests lie libraries of theirs.</summary>
    private static readonly string Program = Path.Combine(
        Checkout.Root, "src", "Corvane.App", Path.GetRelativePath(Path.Combine(Checkout.Root, "tests", "Corvane.App.Tests"), AppContext.BaseDirectory),
        OperatingSystem.IsWindows() ? "Corvane.exe" : "Corvane");

    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly ScriptedPorts _ports = new();
    private readonly string[] _former = MachinePorts.OwnProgram;

    public TemplateTrialTests() => MachinePorts.OwnProgram = [Program];

    public void Dispose()
    {
        // Null removes the variable, so processes started by later tests don't inherit it.
        Environment.SetEnvironmentVariable(InvariantSwitch, null);
        MachinePorts.OwnProgram = _former;
        _ports.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    /// <summary>On a machine that knows no languages, too.</summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public async Task Only_what_can_be_printed_on_passes(bool isStartedWithDotnet, bool isInvariant)
    {
        if (isInvariant) Environment.SetEnvironmentVariable(InvariantSwitch, "1");
        if (isStartedWithDotnet) MachinePorts.OwnProgram = ["dotnet", Path.ChangeExtension(Program, "dll")];
        // A usable template is accepted by returning without an exception; there is no result to
        // compare.
        await TemplateTrial.Try(Write(OnePage), CancellationToken.None);
        Assert.Equal(PdfTemplateFault.NoKnownField, await FindFault(Write(OnePage, field: "turtle")));
    }

    [Fact]
    public async Task A_file_that_would_end_the_program_or_keep_it_busy_for_ever_is_refused()
    {
        Assert.Equal(PdfTemplateFault.Unreadable, await FindFault(Write(PagesThatNameThemselves)));
        Assert.Equal(PdfTemplateFault.Unreadable, await FindFault(Write(OnePage, isEndless: true)));
    }

    [Fact]
    public async Task The_choice_stays_usable_while_a_file_is_tried()
    {
        using var selection = new PdfTemplateSelection { SelectedOptionIndex = 4 };
        _ports.ChosenPaths = [Write(OnePage, isEndless: true)];
        // Not awaited, since this trial has to be still running while the next lines use the
        // selection. Index 4 is the choice of an own file, and its path stays null until the file
        // has passed.
        var endless = selection.ChooseTemplateFile();
        Assert.Equal((true, null), (selection.IsTrying, selection.TemplatePath));
        selection.SelectedOptionIndex = 0;
        Assert.NotNull(selection.TemplatePath);

        selection.SelectedOptionIndex = 4;
        _ports.ChosenPaths = [Write(OnePage)];
        await selection.ChooseTemplateFile();
        // The overtaken trial must also finish without replacing the newer path, leaving IsTrying
        // set or raising an alert, so it is awaited before the checks.
        await endless;
        Assert.Equal((false, _ports.ChosenPaths[0]), (selection.IsTrying, selection.TemplatePath));
        Assert.Empty(_ports.Alerts);
    }

    /// <summary>If it were not, this would end the tests.</summary>
    [Fact]
    public void A_template_that_has_changed_since_it_was_chosen_is_tried_before_anything_is_printed_on_it()
    {
        using var diver = new DiverWithLogBook();
        diver.Store(SampleDives.Daily(1).Select(LogFile.Of));
        diver.Ports.ChosenPaths = [diver.Folder.File("dives.pdf")];
        // The order is handed over directly, without any selection that could have tried the file,
        // so only the export itself can refuse it.
        new DiveLogPdfExporter(_ => Task.FromResult<PrintOrder?>(new(Write(PagesThatNameThemselves), 100, "Inter"))).Join(diver.Menu);
        diver.Loop.PumpUntil(diver.Menu.ExportAs(ExportFormat.PDF));
        Assert.Equal("printing/template_refused", Assert.Single(diver.Alerts).Title);
    }

    private static async Task<PdfTemplateFault> FindFault(string path)
        => (await Assert.ThrowsAsync<PdfTemplateException>(() => TemplateTrial.Try(path, CancellationToken.None))).Fault;

    /// <param name="isEndless">The table of its objects goes on with itself.</param>
    private string Write(string pages, string field = "site", bool isEndless = false)
    {
        string[] objects =
        [
            "<</Type/Catalog/Pages 2 0 R>>",
            $"<</Type/Pages/Kids{pages}/Count 1>>",
            "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 500]/Annots[4 0 R]>>",
            $"<</Type/Annot/Subtype/Widget/FT/Tx/T({field})/Rect[10 10 200 30]>>",
        ];
        // The table lists five entries: the free entry 0 and the four objects. Each entry must be
        // exactly 20 bytes long, hence the space before the line break.
        var (file, table) = (new StringBuilder("%PDF-1.4\n"), new StringBuilder("xref\n0 5\n0000000000 65535 f \n"));
        foreach (var (index, text) in objects.Index())
        {
            // The offset is taken before the object is appended. The header has 9 characters, so
            // object 1 is entered at 0000000009, and object 2, 45 characters later, at 0000000054.
            // Characters count as bytes here because all the text is ASCII; a field name outside
            // ASCII would shift the offsets.
            table.Append(CultureInfo.InvariantCulture, $"{file.Length:0000000000} 00000 n \n");
            file.Append(CultureInfo.InvariantCulture, $"{index + 1} 0 obj\n{text}\nendobj\n");
        }

        var start = file.Length;
        // Prev names the offset of an earlier table. Given this table's own offset, a reader that
        // follows it without remembering where it has been goes round for ever.
        file.Append(table).Append(CultureInfo.InvariantCulture, $"trailer\n<</Size 5/Root 1 0 R{(isEndless ? $"/Prev {start}" : "")}>>\nstartxref\n{start}\n%%EOF\n");
        var path = _folder.File($"{Guid.NewGuid():N}.pdf");
        File.WriteAllText(path, file.ToString());
        return path;
    }
}
