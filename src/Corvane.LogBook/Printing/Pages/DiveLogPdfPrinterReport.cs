namespace Corvane.LogBook.Printing;

/// <summary>What became of a printed document: its pages, and everything that a field's template, text or picture lacked.</summary>
internal sealed class DiveLogPdfPrinterReport
{
    /// <summary>Set by whoever prints.</summary>
    public string? DiveId { get; set; }

    /// <summary>Set by whoever prints.</summary>
    public string? Name { get; set; }

    public int TemplatePages { get; set; }

    public int PrintedPages { get; set; }

    /// <summary>The last one that a text or a picture met.</summary>
    public Exception? Exception { get; set; }

    /// <summary>The text fields of the document's first dive, in the order in which they are drawn.</summary>
    public List<string> TemplateFields { get; } = [];

    /// <summary>The text fields of the first dive that were drawn, or failed at it.</summary>
    public List<string> PrintedFields { get; } = [];

    public List<string> Messages { get; } = [];

    /// <summary>How many texts are not on their page, or not to their end.</summary>
    public int CutTexts { get; set; }

    /// <summary>For the file beside the printed one.</summary>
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
