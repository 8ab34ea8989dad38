using PdfSharp.Drawing;
using PdfSharp.Pdf;
using PdfSharp.Pdf.Annotations;
using PdfSharp.Pdf.IO;

namespace Corvane.LogBook.Printing;

/// <summary>
/// Prints dives into one document, a page each: a copy of the template, with what is known of the dive in place of its
/// fields. One thread at a time adds pages; graphs can be drawn ahead by any.
/// </summary>
internal sealed class PdfWriterDiveLogPdfPrinter : IDisposable
{
    private const string Annotations = "/Annots";

    private readonly TemplatePictures _pictures = new(Path.Combine(FileUtil.ShippedFolder, "PdfTemplates", "Images"));
    private readonly List<PaperPage> _pages = [];
    private PdfTemplate? _template;
    private PdfDocument? _document;
    private string _outputPath = "";
    private string _fontName = "";
    private DiveLogPdfPrinterReport _report = new();

    public bool IsOpen => _document is not null;

    private FormField? GraphField => _template?.Fields.FirstOrDefault(candidate => candidate.Title == DiveLogPrintingModel.DIVE_GRAPH_FIELD);

    /// <summary>The font of all texts from now on; the empty name restores those of the template.</summary>
    public void SetFont(string fontName) => _fontName = fontName;

    /// <summary>
    /// Fails with a <see cref="PdfTemplateException"/> when the template cannot be used. If the output file exists, pages are added to it.
    /// </summary>
    public void Open(string templatePath, string outputPath)
    {
        var template = PdfTemplate.Open(templatePath);
        _template?.Dispose();
        (_template, _outputPath, _report) = (template, outputPath, new() { TemplatePages = 1 });
        if (GraphField is null) LogManager.Trace("No graph annotation found in the template document.", LogManager.LOGLEVEL.ERROR);
        _document = File.Exists(outputPath) ? PdfReader.Open(outputPath, PdfDocumentOpenMode.Modify) : new PdfDocument();
    }

    /// <summary>Draws the profile of a dive that will be added, which takes longest of all. Any thread may do it.</summary>
    public void DrawGraphAhead(DiveLogPrintingModel model)
    {
        if (GraphField is { } field) model.PrintableDiveLogPlotModel?.DrawAhead(field.Rect.Size);
    }

    /// <param name="diveLogIndex">The dive's place in the document. The report tells of the fields of the first, 0.</param>
    public DiveLogPdfPrinterReport AddDiveLogPrintingModelToDocument(DiveLogPrintingModel model, int diveLogIndex)
    {
        if (_document is null || _template is null) throw new InvalidOperationException("No document is open.");
        var page = _document.AddPage(_template.Page);
        // The form fields are removed, as a printed page is not for filling in.
        page.Elements.Remove(Annotations);
        var paper = new PaperPage(XGraphics.FromPdfPage(page));
        _pages.Add(paper);
        ProcessGraphAnnotation(paper.Graphics, model);
        ProcessImageAnnotations(paper.Graphics, _template.Fields, model);
        // Texts lie on top.
        ProcessTextAnnotations(paper, _template.Fields, model, isFirst: diveLogIndex == 0);
        _report.PrintedPages++;
        return _report;
    }

    /// <summary>Writes the document.</summary>
    public DiveLogPdfPrinterReport Close()
    {
        if (_document is null) throw new InvalidOperationException("No document is open.");
        PaperPage.DrawLetters(_pages);
        ClosePages();
        foreach (var page in _document.Pages) page.Elements.Remove(Annotations);
        _document.Save(_outputPath);
        Dispose();
        return _report;
    }

    /// <summary>Lets go of a document that was not closed; nothing is written.</summary>
    public void Dispose()
    {
        ClosePages();
        _document?.Dispose();
        _document = null;
        _template?.Dispose();
        _template = null;
        _pictures.Dispose();
    }

    private void ClosePages()
    {
        foreach (var page in _pages) page.Dispose();
        _pages.Clear();
    }

    private void ProcessGraphAnnotation(XGraphics graphics, DiveLogPrintingModel model)
    {
        if (GraphField is not { } field || model.PrintableDiveLogPlotModel is not { } graph) return;
        try
        {
            AnnotationDrawFunctions.DrawGraphForField(graphics, field, graph);
        }
        catch (Exception ex)
        {
            _report.Messages.Add(NoteFailure(field, ex));
        }
    }

    private void ProcessImageAnnotations(XGraphics graphics, IEnumerable<FormField> fields, DiveLogPrintingModel model)
    {
        foreach (var field in fields)
        {
            if (!model.ImageFieldsDictionary.TryGetValue(field.Title, out var picture)) continue;
            Note(AnnotationDrawFunctions.DrawImageForField(graphics, field, picture, _pictures));
        }
    }

    private void ProcessTextAnnotations(PaperPage page, IEnumerable<FormField> fields, DiveLogPrintingModel model, bool isFirst)
    {
        foreach (var field in fields)
        {
            if (model.TextFieldsDictionary.GetValueOrDefault(field.Title) is not { Length: > 0 } text) continue;
            if (isFirst) _report.TemplateFields.Add(field.Title);
            try
            {
                var problem = AnnotationDrawFunctions.DrawTextForField(page, field, text, _fontName);
                if (problem.Length > 0) _report.CutTexts++;
                Note(problem);
            }
            catch (Exception ex)
            {
                _report.Messages.Add($"{nameof(AddDiveLogPrintingModelToDocument)} {NoteFailure(field, ex)}");
                _report.Exception = ex;
                _report.CutTexts++;
            }

            if (isFirst) _report.PrintedFields.Add(field.Title);
        }
    }

    private void Note(string message)
    {
        if (message.Length > 0) _report.Messages.Add(message);
    }

    /// <summary>Logs the error and words it for the report. The rest of the page is still printed.</summary>
    private static string NoteFailure(FormField field, Exception fault)
    {
        LogManager.Trace($"{nameof(AddDiveLogPrintingModelToDocument)} Error with {field.Title} : {fault}", LogManager.LOGLEVEL.ERROR);
        return $"Error with {field.Title} : {fault.Message}";
    }
}
