using System.Diagnostics;
using Corvane.LogBook.Printing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Printing;

/// <summary>What stands on paper, as other programs read it.</summary>
public sealed class PrintedPageTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();

    public void Dispose()
    {
        PdfWriterDiveLogPdfPrinter.SetFont("");
        _folder.Dispose();
        _settings.Dispose();
    }

    [Theory]
    [InlineData("other")]
    [InlineData("off")]
    [InlineData("rot")]
    [InlineData("crop")]
    public void Smoke(string name)
    {
        var dive = StoredDives.Of(SampleDives.TrimixWreck());
        var model = DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(dive);
        model.PrintableDiveLogPlotModel = PrintableDiveLogPlotModelFactory.BuildPrintableDiveLogPlotModel(dive, dive.DiveLogSamples);
        model.TextFieldsDictionary["site"] = "水中洞窟 (Blue Hole) 🐠";
        model.TextFieldsDictionary["buddy"] = "Олег Жуков, 山田 太郎, Zoë Šťastná, Łukasz 🇪🇬 👍🏽";
        var chinese = string.Concat(Enumerable.Repeat("我们在水下洞穴里看到了很多鱼，能见度非常好。水温是二十六度！", 66));
        model.TextFieldsDictionary["dive_notes"] = string.Concat(Enumerable.Repeat("We saw a turtle at the reef, which swam towards the old wreck. ", 32)) + "\n" + chinese + "\n"
            + string.Concat(Enumerable.Repeat("Привет, море! https://example.org/averyveryverylongaddresswithoutablankwhichneedsmorethanthelinehasforitandgoeson?x=yandmorethanthat ", 16)) + "END 🐠";
        var printer = new PdfWriterDiveLogPdfPrinter();
        var outFile = "/tmp/paper-fields/smoke-" + name + ".pdf"; File.Delete(outFile);
        var sw = Stopwatch.StartNew();
        printer.Open("/tmp/paper-fields/" + name + ".pdf", outFile);
        Console.WriteLine("open " + sw.ElapsedMilliseconds);
        var report = printer.AddDiveLogPrintingModelToDocument(model, 0);
        Console.WriteLine("add " + sw.ElapsedMilliseconds);
        printer.Close();
        Console.WriteLine(sw.ElapsedMilliseconds + report.ToFileReportJson());
        foreach (var m in report.Messages) Console.WriteLine(m);
    }
}
