using PdfSharp.Pdf;

namespace Corvane.LogBook.Tests.Printing;

/// <summary>A page of 400 × 500 points with form fields, as a diver's own program may write it.</summary>
internal sealed class TemplateFile
{
    public const int MultiLine = 4096;
    public const int DoNotScroll = 1 << 23;

    private readonly PdfDocument _document = new();

    public TemplateFile() => AddPage();

    public void AddPage()
    {
        var page = _document.AddPage();
        (page.Width, page.Height) = (new(400), new(500));
    }

    /// <param name="top">From the page's upper edge.</param>
    /// <param name="font">None leaves out what a field has to have.</param>
    public TemplateFile Field(
        string name, double left, double top, double width, double height, string? font = "/Helv 10 Tf 0 g", int flags = 0, int? alignment = 0)
    {
        var widget = new PdfDictionary(_document);
        widget.Elements.SetName("/Type", "/Annot");
        widget.Elements.SetName("/Subtype", "/Widget");
        widget.Elements.SetRectangle("/Rect", new(new PdfSharp.Drawing.XPoint(left, 500 - top - height), new PdfSharp.Drawing.XPoint(left + width, 500 - top)));
        Describe(widget, name, font, flags, alignment);
        return Add(widget);
    }

    /// <summary>A field whose place on the page is an object of its own, which knows nothing of it but where it stands.</summary>
    public TemplateFile FieldWithPlace(string name, double left, double top, double width, double height, string font, int flags, int alignment)
    {
        Field(name, left, top, width, height, font: null);
        var widget = Widgets.Elements.GetDictionary(Widgets.Elements.Count - 1)!;
        foreach (var key in new[] { "/T", "/FT", "/Ff", "/Q" }) widget.Elements.Remove(key);
        var owner = new PdfDictionary(_document);
        Describe(owner, name, font, flags, alignment);
        _document.Internals.AddObject(owner);
        widget.Elements.SetReference("/Parent", owner);
        return this;
    }

    /// <summary>Puts the last field into a group, which has nothing but a name.</summary>
    public TemplateFile In(string group)
    {
        var owner = new PdfDictionary(_document);
        owner.Elements.SetString("/T", group);
        _document.Internals.AddObject(owner);
        Widgets.Elements.GetDictionary(Widgets.Elements.Count - 1)!.Elements.SetReference("/Parent", owner);
        return this;
    }

    /// <summary>Says once how all fields look that say nothing themselves.</summary>
    public TemplateFile AllFields(string font)
    {
        var form = new PdfDictionary(_document);
        form.Elements.SetString("/DA", font);
        form.Elements.SetInteger("/Q", 1);
        _document.Internals.Catalog.Elements["/AcroForm"] = form;
        return this;
    }

    public string Save(string path)
    {
        _document.Save(path);
        return path;
    }

    private PdfArray Widgets => _document.Pages[0].Elements.GetArray("/Annots")!;

    private static void Describe(PdfDictionary field, string name, string? font, int flags, int? alignment)
    {
        field.Elements.SetName("/FT", "/Tx");
        field.Elements.SetString("/T", name);
        // As most programs do, which leave out what nobody asked for.
        if (flags != 0) field.Elements.SetInteger("/Ff", flags);
        if (alignment is { } place) field.Elements.SetInteger("/Q", place);
        if (font is not null) field.Elements.SetString("/DA", font);
    }

    private TemplateFile Add(PdfDictionary widget)
    {
        _document.Internals.AddObject(widget);
        if (!_document.Pages[0].Elements.ContainsKey("/Annots")) _document.Pages[0].Elements.Add("/Annots", new PdfArray(_document));
        Widgets.Elements.Add(widget.Reference!);
        return this;
    }
}
