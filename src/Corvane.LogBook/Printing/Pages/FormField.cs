using PdfSharp.Drawing;
using PdfSharp.Pdf;
using PdfSharp.Pdf.Annotations;

namespace Corvane.LogBook.Printing;

/// <summary>A field of a template's page: where it stands, and how its text is to look.</summary>
internal sealed class FormField
{
    private const int MultiLineFlag = 4096;

    /// <summary>Limits the search for a field's owners: in a damaged file a field may belong to itself.</summary>
    private const int MostOwners = 16;

    /// <param name="page">The page on which the field stands.</param>
    public FormField(string title, PdfAnnotation annotation, PdfPage page)
    {
        Title = title;
        var field = annotation.Rectangle;
        var (width, height) = (Math.Abs(field.Width), Math.Abs(field.Height));
        Rect = new(Math.Min(field.X1, field.X2), page.Height.Point - Math.Min(field.Y1, field.Y2) - height, width, height);
        // Font and alignment that the annotation leaves open may be set in the fields that own it.
        PdfDictionary? owner = annotation;
        for (var i = 0; i < MostOwners && owner is not null; i++, owner = owner.Elements.GetDictionary("/Parent")) SetFontAndAlignment(owner);
        // Many programs set the look of all fields in one place, the form.
        if (page.Owner.Internals.Catalog.Elements.GetDictionary("/AcroForm") is { } form) SetFontAndAlignment(form);
    }

    public string Title { get; }

    /// <summary>In points from the page's top left corner.</summary>
    public XRect Rect { get; }

    /// <summary>As the PDF says it, such as "/Helv 12 Tf 0 g".</summary>
    public string? Font { get; private set; }

    /// <summary>0 left, 1 in the middle, 2 right.</summary>
    public int? Alignment { get; private set; }

    public int? Flags { get; private set; }

    public bool IsMultiLine => ((Flags ?? 0) & MultiLineFlag) != 0;

    /// <summary>
    /// Whether the field has no flag but this one. Its text is then always a paragraph from the top, even if one line is enough.
    /// </summary>
    public bool IsOnlyMultiLine => Flags == MultiLineFlag;

    public void SetFontAndAlignment(PdfDictionary dictionary)
    {
        if (dictionary.Elements.GetValue("/DA") is PdfString font) Font ??= font.Value;
        if (dictionary.Elements.GetValue("/Q") is PdfInteger alignment) Alignment ??= alignment.Value;
        if (dictionary.Elements.GetValue("/Ff") is PdfInteger flags) Flags ??= flags.Value;
    }
}
