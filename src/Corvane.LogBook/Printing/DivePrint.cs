using Corvane.Dives;
using Corvane.LogBook.Exchange;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Printing;

/// <summary>
/// Prints dives into one file after the other. A dive that cannot be read is left out, and a file is put in its place only
/// once it is whole.
/// </summary>
/// <param name="dives">From the cache: they have the diver's entries, but no samples.</param>
/// <param name="progress">Hears the number of each dive that is printed.</param>
internal sealed class DivePrint(PrintOrder order, IReadOnlyList<DiveLog> dives, ExportTarget target, Action<int> progress, CancellationToken cancellation)
{
    /// <summary>How many dives are read, and their graphs drawn, while another is put on its page.</summary>
    private static readonly int DivesAhead = Environment.ProcessorCount;

    private int _number;

    public ExportReport Report { get; } = new(dives);

    /// <summary>Dives with a text, such as their notes, that was too long for its field.</summary>
    public List<DiveLog> DivesWithCutTexts { get; } = [];

    public async Task Print(string databasePath)
    {
        Settings.KeepUnits();
        var folder = Directory.CreateTempSubdirectory("corvane-");
        try
        {
            using var logBook = new DatabaseConnection(databasePath, SqliteOpenMode.ReadWrite);
            FileExportUtil.RefuseOpenLogBook(logBook, target.Path);
            // The diver's own template is tried again, as it may have changed since they chose it.
            var template = PDFContstants.IsShipped(order.TemplatePath) ? order.TemplatePath : await TemplateTrial.Try(order.TemplatePath, folder.FullName, cancellation);
            foreach (var batch in dives.Chunk(order.DivesPerFile)) await PrintFile(logBook, template, batch, Path.Combine(folder.FullName, $"{_number}.pdf"));
        }
        catch (OperationCanceledException)
        {
            Report.IsCancelled = true;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or PdfTemplateException)
        {
            Report.StoreError = ex;
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    private async Task PrintFile(DatabaseConnection logBook, string template, IReadOnlyList<DiveLog> batch, string newFile)
    {
        using var printer = new PdfWriterDiveLogPdfPrinter();
        printer.Open(template, newFile);
        printer.SetFont(order.FontName);
        var (written, cutTexts) = (new List<DiveLog>(), 0);
        await foreach (var (dive, model) in batch.SelectAhead(DivesAhead, dive => (dive, Prepare(printer, logBook, dive)), CancellationToken.None))
        {
            cancellation.ThrowIfCancellationRequested();
            progress(++_number);
            if (model is null) continue;
            var report = printer.AddDiveLogPrintingModelToDocument(model, written.Count);
            written.Add(dive);
            if (report.CutTexts > cutTexts) DivesWithCutTexts.Add(dive);
            cutTexts = report.CutTexts;
        }

        // The diver may have cancelled during the last dive: then they want no file either.
        cancellation.ThrowIfCancellationRequested();
        if (written.Count == 0) return;
        var fileReport = printer.Close();
        (fileReport.DiveId, fileReport.Name) = (written[0].DiveID, ExportTarget.GetName(written));
        var path = target.GetPath(fileReport.Name + ".pdf");
        await PutInPlace(newFile, path);
        Report.Files.Add(path);
        Report.Written.AddRange(written);
        if (order.SavesReport) SaveReport(fileReport, path);
    }

    private DiveLogPrintingModel? Prepare(PdfWriterDiveLogPdfPrinter printer, DatabaseConnection logBook, DiveLog cached)
    {
        if (cancellation.IsCancellationRequested) return null;
        try
        {
            var dive = new ExportedDive(logBook, cached).DiveLog;
            var model = DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(dive);
            printer.DrawGraphAhead(model);
            return model;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive {cached.DiveID} is not printed: {ex}", LogManager.LOGLEVEL.WARNING);
            lock (Report.Failures) Report.Failures.Add((cached, ex));
            return null;
        }
    }

    /// <summary>While another program holds the former file open, the diver is asked to close it there.</summary>
    private async Task PutInPlace(string newFile, string path)
    {
        // If the file is write-protected, replacing it will fail.
        while (FileUtil.IsInUse(path))
        {
            if (!await PrintingDialogues.AskToLetGo(path, cancellation)) throw new OperationCanceledException();
        }

        WholeFile.Replace(path, beside => PatientFile.Copy(newFile, beside));
    }

    /// <summary>
    /// Names the report after the printed file. It replaces a former report, but no other file, such as an exported dive.
    /// </summary>
    private static void SaveReport(DiveLogPdfPrinterReport report, string printedFile)
    {
        var stem = Path.ChangeExtension(printedFile, null);
        var path = stem + ".json";
        for (var number = 2; Path.Exists(path) && !IsReport(path); number++) path = $"{stem} ({number}).json";
        WholeFile.WriteText(path, report.ToFileReportJson());
    }

    /// <summary>One that cannot be read now may be another file.</summary>
    private static bool IsReport(string path)
        => PatientFile.ReadText(path) is { IsFound: true } file && file.Value.Split('\n').Take(20).Any(line => line.Contains("\"AnnotationsNotPrinted\"", StringComparison.Ordinal));
}
