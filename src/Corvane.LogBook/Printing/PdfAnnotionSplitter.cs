using PdfSharp.Pdf;
using PdfSharp.Pdf.Advanced;
using PdfSharp.Pdf.Annotations;

namespace Corvane.LogBook.Printing;

/// <summary>Finds the fields of a template's page, by their names.</summary>
internal static class PdfAnnotionSplitter
{
    private const string Title = "/T";
    private const string Parent = "/Parent";

    /// <summary>In the order of the page.</summary>
    public static IEnumerable<PdfAnnotation> GetFields(PdfPage page) => Enumerable.Range(0, page.Annotations.Count).Select(index => page.Annotations[index]);

    /// <summary>The name of the field, which is its parent's when it has one.</summary>
    public static string GetAnnotationTitle(PdfAnnotation annotation)
    {
        var owner = annotation.Elements.GetReference(Parent) is { Value: PdfDictionary parent } && parent.Elements.ContainsKey(Title) ? parent : annotation;
        return owner.Elements.GetString(Title);
    }

    public static bool IsAnnotationInDictionary(PdfAnnotation annotation, IReadOnlyDictionary<string, string?> texts)
        => !string.IsNullOrEmpty(texts.GetValueOrDefault(GetAnnotationTitle(annotation)));

    public static bool IsGraphAnnotationRenderTargetAvailable(PdfAnnotation annotation) => GetAnnotationTitle(annotation) == DiveLogPrintingModel.DIVE_GRAPH_FIELD;
}
