namespace Corvane.LogBook.Printing;

/// <summary>How the print of a document went: its pages, and what went wrong with its fields.</summary>
internal sealed class DiveLogPdfPrinterReport
{
    /// <summary>Of the first dive in the document.</summary>
    public string? DiveId { get; set; }

    /// <summary>Name of the document, made from its dives.</summary>
    public string? Name { get; set; }

    public int TemplatePages { get; set; }

    public int PrintedPages { get; set; }

    /// <summary>The last error while a text was drawn.</summary>
    public Exception? Exception { get; set; }

    /// <summary>The text fields of the document's first dive, in the order in which they are drawn.</summary>
    public List<string> TemplateFields { get; } = [];

    /// <summary>The text fields of the first dive that were drawn, or failed at it.</summary>
    public List<string> PrintedFields { get; } = [];

    public List<string> Messages { get; } = [];

    /// <summary>How many texts are not on their page, or not to their end.</summary>
    public int CutTexts { get; set; }

    /// <summary>The report as it is saved beside the printed file.</summary>
    public string ToFileReportJson() => new
    {
        DiveId,
        Name,
        TemplatePages,
        PrintedPages,
        Exception = Exception is null ? null : new { Type = Exception.GetType().Name, Exception.Message },
        AnnotationsNotPrinted = DiveLogPrintingModelFactory.FieldKeys.Except(PrintedFields),
        Messages,
    }.ToJson(Newtonsoft.Json.Formatting.Indented);
}
