using PdfSharp.Pdf;
using PdfSharp.Pdf.Annotations;

namespace Corvane.LogBook.Printing;

/// <summary>Finds the fields of a template's page.</summary>
internal static class PdfAnnotionSplitter
{
    private const string Title = "/T";

    /// <summary>In the order of the page.</summary>
    public static List<FormField> GetFields(PdfPage page)
    {
        var fields = new List<FormField>();
        for (var i = 0; i < page.Annotations.Count; i++)
            if (GetAnnotationTitle(page.Annotations[i]) is { Length: > 0 } title) fields.Add(new(title, page.Annotations[i], page));
        return fields;
    }

    /// <summary>
    /// The name of the field, which is its parent's when it has one: "site.0" and "site.1" are the site in two places. But the parent may
    /// also be a group that the template's maker has named: "dive.site" is the site, too.
    /// </summary>
    private static string GetAnnotationTitle(PdfAnnotation annotation)
    {
        string?[] names = [annotation.Elements.GetDictionary("/Parent")?.Elements.GetString(Title), annotation.Elements.GetString(Title)];
        return names.FirstOrDefault(name => name is not null && PdfTemplate.IsKnown(name)) ?? names.FirstOrDefault(name => name is { Length: > 0 }) ?? "";
    }
}
