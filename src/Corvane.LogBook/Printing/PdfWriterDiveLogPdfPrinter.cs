namespace Corvane.LogBook.Printing;

/// <summary>
/// Prints dives into one document, a page each: a copy of the template, with what is known of the dive in place of its
/// fields. One thread at a time adds pages; graphs can be drawn ahead by any.
/// </summary>
internal sealed class PdfWriterDiveLogPdfPrinter : IDisposable
{
    public bool IsOpen { get; private set; }

    /// <summary>Fails with a <see cref="PdfTemplateException"/> when the template cannot be used. Pages follow those that the document has.</summary>
    public void Open(string templatePath, string outputPath) => throw new NotImplementedException();

    /// <summary>The font of all texts, by any printer; none restores those of the template.</summary>
    public static void SetFont(string fontName) => throw new NotImplementedException();

    /// <summary>Draws the profile of a dive that will be added, which takes longest of all. Any thread may do it.</summary>
    public void DrawGraphAhead(DiveLogPrintingModel model) => throw new NotImplementedException();

    /// <param name="diveLogIndex">The dive's place in the document. The report tells of the fields of the first, 0.</param>
    public DiveLogPdfPrinterReport AddDiveLogPrintingModelToDocument(DiveLogPrintingModel model, int diveLogIndex) => throw new NotImplementedException();

    /// <summary>Writes the document.</summary>
    public DiveLogPdfPrinterReport Close() => throw new NotImplementedException();

    /// <summary>Lets go of a document that was not closed; nothing is written.</summary>
    public void Dispose() => throw new NotImplementedException();
}
