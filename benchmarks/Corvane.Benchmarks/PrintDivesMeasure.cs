/*
 * Times DivePrint writing the whole log book into one PDF, against building profiles and texts
 * directly with Skia and PdfSharp. The constructor stores the dives, reads them back and takes
 * from the page template the size of the graph and the texts that fill its fields. Print and
 * DrawAndWrite then work from the same dives, though the floor writes two separate files and
 * leaves the template out. Both read the samples anew in each round.
 */
using Corvane.Dives;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Graph;
using Corvane.LogBook.Printing;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using PdfSharp.Drawing;
using PdfSharp.Pdf;
using SkiaSharp;

namespace Corvane.Benchmarks;

/// <summary>
/// 500 dives of an hour out of a log book into one file, a page of A4 each, against the bare work on one thread: reading
/// their samples, drawing the same profiles into one PDF and writing the same texts into another.
/// </summary>
internal sealed class PrintDivesMeasure
{
    private const int Count = 500;

    private readonly TemporaryFolder _folder = new();
    private readonly DataService _logBook;
    private readonly IReadOnlyList<DiveLog> _dives;
    private readonly PrintOrder _order = new(Path.Combine(PDFContstants.TemplatesFolder, "CorvaneA4_4tx.pdf"), Count, "Inter");
    private readonly SKSize _graphSize;
    /// <summary>
    /// The texts at an index belong to the dive at the same index in _dives.
    /// </summary>
    private readonly string[][] _texts;

    private PrintDivesMeasure()
    {
        _logBook = LogBookFile.Open(_folder.File("dives.db"));
        _logBook.UpsertLogDataAsync([.. SampleDives.Daily(Count)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]).Wait();
        _dives = _logBook.GetDiveLogsAsync(_logBook.GetAllIdsAsync().Result).Result.Dives;
        using var template = PdfTemplate.Open(_order.TemplatePath);
        // Single throws unless the template has exactly one graph field, so a changed template
        // fails here and not in a timed round.
        var graph = template.Fields.Single(field => field.Title == DiveLogPrintingModel.DIVE_GRAPH_FIELD).Rect;
        _graphSize = new((float)graph.Width, (float)graph.Height);
        // Keeps the order of the template's fields and drops those for which the dive has no text
        // or an empty one.
        _texts = [.. _dives.Select(dive => DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(dive).TextFieldsDictionary)
            .Select(texts => template.Fields.Select(field => texts.GetValueOrDefault(field.Title)).OfType<string>().Where(text => text.Length > 0).ToArray())];
    }

    public static Measure Create()
    {
        Preferences.Open(null);
        LogManager.Sink = (_, _) => { };
        var measure = new PrintDivesMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => measure._folder.Dispose();
        return new("print-dives", measure.Print, measure.DrawAndWrite, CleanUp: measure.TellSize);
    }

    private string Printed => _folder.File("printed.pdf");

    private void Print()
    {
        var print = new DivePrint(_order, _dives, new ExportTarget(Printed, isFolder: false), _ => { }, CancellationToken.None);
        print.Print(_folder.File("dives.db")).Wait();
        // Printing reports store trouble instead of only throwing, so the count is checked and the
        // reported error passed on as the cause.
        if (print.Report.Written.Count != Count) throw new InvalidOperationException("Dives are missing.", print.Report.StoreError);
    }

    /// <summary>
    /// Bytes are divided by 1,000 and by the number of dives: a file of 15,000,000 bytes gives 30
    /// KB a page. Print must have run before.
    /// </summary>
    private void TellSize() => Console.WriteLine(FormattableString.Invariant($"  {new FileInfo(Printed).Length / 1000.0 / Count:0.0} KB a page"));

    private void DrawAndWrite()
    {
        using var profiles = SKDocument.CreatePdf(_folder.File("profiles.pdf"));
        using var texts = new PdfDocument();
        var font = new XFont("Inter", 9);
        for (var i = 0; i < Count; i++)
        {
            var plot = PrintableDiveLogPlotModelFactory.BuildPrintableDiveLogPlotModel(_dives[i], _logBook.GetDiveLogRecordsWithRaw(_dives[i].DiveID));
            // The page is made as large as the scaled graph, so the profile fills it without
            // further transformation.
            var (width, height) = (_graphSize.Width * plot.GraphScale, _graphSize.Height * plot.GraphScale);
            using (var profile = StrokeRenderInstructionFactory.GenerateInstructionPackage(plot.PlotModel, width, height, isForPaper: true))
                profile.Paint(profiles.BeginPage(width, height));
            profiles.EndPage();

            using var page = XGraphics.FromPdfPage(texts.AddPage());
            // Each text gets a line of its own, the first at a height of 10, the second at 20.
            foreach (var (line, text) in _texts[i].Index()) page.DrawString(text, font, XBrushes.Black, 50, 10 * (line + 1));
        }

        // Closing completes the PDF of the profiles; the texts stay in memory until Save writes
        // them.
        profiles.Close();
        texts.Save(_folder.File("texts.pdf"));
    }
}
