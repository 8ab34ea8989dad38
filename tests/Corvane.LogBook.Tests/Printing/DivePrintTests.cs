using Corvane.Dives;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Printing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Printing;

public sealed class DivePrintTests : IDisposable
{
    private readonly DiverWithLogBook _diver = new();
    private readonly string _target;
    private PrintOrder _order = new(Path.Combine(PDFContstants.TemplatesFolder, "CorvaneA4_4tx.pdf"), 100, "Inter");

    public DivePrintTests()
    {
        _target = _diver.Folder.File("binder");
        Directory.CreateDirectory(_target);
        _diver.Ports.ChosenPaths = [_target];
        new DiveLogPdfExporter(_ => Task.FromResult<PrintOrder?>(_order)).Join(_diver.Menu);
    }

    private string[] Files => [.. Directory.GetFiles(_target).Select(file => Path.GetFileName(file)).Order(StringComparer.Ordinal)];

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void Dives_come_in_files_of_the_size_that_the_diver_chose()
    {
        var dives = _diver.Store(SampleDives.Daily(5).Select(LogFile.Of));
        foreach (var (index, dive) in dives.Index()) dive.DiveLogDetails.Site = new($"Reef{index}");
        _order = _order with { DivesPerFile = 2 };

        Print();

        string[] names = [$"2 dives {Day(0)} - {Day(1)}.pdf", $"2 dives {Day(2)} - {Day(3)}.pdf", NameOf(dives[4]) + ".pdf"];
        Assert.Equal(names.Order(StringComparer.Ordinal), Files);
        Assert.Contains("Pages: 1 ", Info(names[2]));
        Assert.Contains("Page size: 595 x 842", Info(names[0]));
        var second = new PrintedFile(Path.Combine(_target, names[1]));
        Assert.Equal((true, true), (second.ReadText(page: 1).Contains("Reef2"), second.ReadText(page: 2).Contains("Reef3")));
        Assert.Equal([("file/export_complete", $"Dives saved: 5 of 5\n{_target}")], _diver.Alerts);

        string Day(int dive) => $"{dives[dive].DiveLogDetails.DiveDate:yyyy-MM-dd}";
    }

    [Theory]
    [InlineData(3, 1, "3 dives 2026-08-01 - 2026-08-03.pdf")]
    [InlineData(2, 0, "2 dives 2026-08-01.pdf")]
    public void A_few_dives_make_one_file_named_by_their_number_and_days(int count, int daysBetween, string name)
    {
        var dives = _diver.Store(SampleDives.Daily(count).Select(LogFile.Of));
        foreach (var (index, dive) in dives.Index()) dive.DiveLogDetails.DiveDate = new DateTime(2026, 8, 1, 9, 0, 0).AddDays((count - 1 - index) * daysBetween);
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "dives.pdf")];
        Print();
        Assert.Equal(["dives.pdf"], Files);
        Assert.Contains(name, Assert.Single(_diver.Ports.Choosers));
    }

    [Fact]
    public void A_dive_that_cannot_be_read_is_named_and_the_others_are_printed()
    {
        var dives = _diver.Store(SampleDives.Daily(3).Select(LogFile.Of));
        _diver.LogBook.Execute("DELETE FROM log_data WHERE log_id=?", dives[0].DiveID);
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "dives.pdf")];

        Print();

        Assert.Contains("Pages: 2 ", Info("dives.pdf"));
        Assert.EndsWith($"Not saved:\n{NameOf(dives[0])}: its log is missing", Assert.Single(_diver.Alerts).Text);
    }

    [Theory]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    public void A_cancelled_print_leaves_whole_files_only(int cancelledAt)
    {
        var dives = _diver.Store(SampleDives.Daily(6).Select(LogFile.Of));
        using var cancel = new CancellationTokenSource();
        var print = new DivePrint(_order with { DivesPerFile = 2 }, dives, new(_target, isFolder: true), CancelAt, cancel.Token);

        _diver.Loop.PumpUntil(Task.Run(() => print.Print(_diver.LogBook.DatabasePath)));

        var whole = (cancelledAt - 1) / 2;
        Assert.Equal((true, 2 * whole, whole), (print.Report.IsCancelled, print.Report.Written.Count, Files.Length));
        Assert.All(Files, file => Assert.Contains("Pages: 2 ", Info(file)));

        void CancelAt(int number)
        {
            if (number == cancelledAt) cancel.Cancel();
        }
    }

    [Fact]
    public void A_print_keeps_the_units_that_it_began_with()
    {
        // More dives than are made ready ahead of the first.
        var dives = _diver.Store(SampleDives.Daily(Environment.ProcessorCount + 3).Select(LogFile.Of));
        var print = new DivePrint(_order, dives, new(Path.Combine(_target, "dives.pdf"), isFolder: false), _ => Settings.SetLengthUnits(1), CancellationToken.None);
        _diver.Loop.PumpUntil(Task.Run(() => print.Print(_diver.LogBook.DatabasePath)));

        var printed = new PrintedFile(Path.Combine(_target, "dives.pdf"));
        Assert.All(Enumerable.Range(1, dives.Count), page => Assert.Matches(@"Max Depth: \S+m ", printed.ReadText(page)));
        Assert.Equal(SettingDefinitions.LengthUnits.Imperial, Settings.LengthUnit);
    }

    [Fact]
    public void A_file_that_another_program_holds_stays_as_it_was()
    {
        _diver.Store(SampleDives.Daily(1).Select(LogFile.Of));
        var path = Path.Combine(_target, "dives.pdf");
        File.WriteAllText(path, "old");
        _diver.Ports.ChosenPaths = [path];

        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Ports.Answers.Enqueue(AlertAnswer.Dismissed);
        using (File.Open(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Print();
        Assert.Equal(["printing/pdf_title_sharing_error", "printing/pdf_title_sharing_error", "common/stopped"], _diver.Alerts.Select(alert => alert.Title));
        Assert.Equal("old", File.ReadAllText(path));

        Print();
        Assert.Contains("Pages: 1 ", Info("dives.pdf"));
        Assert.Equal(["dives.pdf"], Files);
    }

    [Fact]
    public void The_report_lies_beside_the_file_and_takes_the_place_of_an_older_one_only()
    {
        var dive = Assert.Single(_diver.Store(SampleDives.Daily(1).Select(LogFile.Of)));
        dive.DiveLogDetails.Notes = new(string.Concat(Enumerable.Repeat("A turtle swam by. ", 5000)));
        _order = _order with { SavesReport = true };
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "dive.json")];
        _diver.Loop.PumpUntil(_diver.Menu.ExportAs(ExportFormat.JSON));
        var exported = File.ReadAllText(Path.Combine(_target, "dive.json"));
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "dive.pdf")];

        Print();
        Print();

        Assert.Equal(["dive (2).json", "dive.json", "dive.pdf"], Files);
        Assert.Equal(exported, File.ReadAllText(Path.Combine(_target, "dive.json")));
        var report = File.ReadAllText(Path.Combine(_target, "dive (2).json"));
        Assert.Contains($"\"DiveId\": \"{dive.DiveID}\"", report);
        Assert.Contains("dive_notes]: The text is too long", report);
        Assert.EndsWith($"Too long for the page, so a text ends in “…”:\n{NameOf(dive)}", _diver.Alerts[^1].Text);
    }

    [Fact]
    public void Only_dives_with_cut_texts_are_named()
    {
        var dives = _diver.Store(SampleDives.Daily(3).Select(LogFile.Of));
        dives[1].DiveLogDetails.Notes = new(string.Concat(Enumerable.Repeat("A turtle swam by. ", 5000)));
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "dives.pdf")];
        Print();
        Assert.EndsWith($"Too long for the page, so a text ends in “…”:\n{NameOf(dives[1])}", Assert.Single(_diver.Alerts).Text);
    }

    [Fact]
    public void A_template_that_has_gone_ends_the_print()
    {
        _diver.Store(SampleDives.Daily(1).Select(LogFile.Of));
        _order = _order with { TemplatePath = _diver.Folder.File("my page.pdf") };
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "dives.pdf")];
        Print();
        Assert.Equal([("printing/template_refused", "The template my page.pdf was not found. Choose another one.")], _diver.Alerts);
        Assert.Empty(Files);
    }

    private static string NameOf(DiveLog dive) => DiveLogFileNameUtils.GetExportName(dive);

    private string Info(string file) => string.Join(' ', new PrintedFile(Path.Combine(_target, file)).Ask("pdfinfo", Path.Combine(_target, file))
        .Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries));

    private void Print() => _diver.Loop.PumpUntil(_diver.Menu.ExportAs(ExportFormat.PDF));
}
