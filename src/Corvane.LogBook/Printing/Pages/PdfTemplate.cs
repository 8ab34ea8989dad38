using System.Text.RegularExpressions;
using PdfSharp.Pdf;
using PdfSharp.Pdf.IO;

namespace Corvane.LogBook.Printing;

/// <summary>A page with form fields, each named after something that is known of a dive. The diver can have it from any program.</summary>
public sealed partial class PdfTemplate : IDisposable
{
    private readonly PdfDocument _document;

    private PdfTemplate(PdfDocument document)
    {
        _document = document;
        Fields = document.PageCount == 1 ? PdfAnnotionSplitter.GetFields(Page) : [];
    }

    internal PdfPage Page => _document.Pages[0];

    internal IReadOnlyList<FormField> Fields { get; }

    /// <summary>Fails with a <see cref="PdfTemplateException"/> when the file cannot serve as a template.</summary>
    public static PdfTemplate Open(string path)
    {
        PdfTemplate? template;
        var file = PatientFile.ReadBytes(path);
        if (file.Failure is { } obstacle) throw PdfTemplateException.Of(path, obstacle);
        try
        {
            // For a document that needs a password, the PDF library returns null.
            template = PdfReader.Open(new MemoryStream(file.Value), PdfDocumentOpenMode.Import, request => request.Abort = true) is { } document ? new(document) : null;
        }
        catch (Exception ex)
        {
            throw new PdfTemplateException(PdfTemplateFault.Unreadable, path, ex);
        }

        if (template is null) throw new PdfTemplateException(PdfTemplateFault.NeedsPassword, path);
        if (template.FindFault() is not { } fault) return template;
        template.Dispose();
        throw new PdfTemplateException(fault, path);
    }

    public void Dispose() => _document.Dispose();

    /// <summary>Whether something is printed in a field of this name.</summary>
    internal static bool IsKnown(string title)
        => title == DiveLogPrintingModel.DIVE_GRAPH_FIELD || DiveLogPrintingModelFactory.FieldKeys.Contains(TankNumber().Replace(title, "tank{0}_"))
            || (title.EndsWith(DiveLogPrintingModelFactory.FIELD_POSTFIX_IMAGE, StringComparison.Ordinal)
                && DiveLogPrintingModelFactory.FieldKeys.Contains(title[..^DiveLogPrintingModelFactory.FIELD_POSTFIX_IMAGE.Length]));

    private PdfTemplateFault? FindFault() => _document.PageCount switch
    {
        0 => PdfTemplateFault.Unreadable,
        > 1 => PdfTemplateFault.SeveralPages,
        _ => Fields.Any(field => IsKnown(field.Title)) ? null : PdfTemplateFault.NoKnownField,
    };

    [GeneratedRegex("^tank[1-4]_")]
    private static partial Regex TankNumber();
}
