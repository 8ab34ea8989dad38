/*
 * Checks what PdfTemplate.Open accepts and refuses, what it reads from a form field, and how
 * AnnotationDrawFunctions fits text and pictures into that field. TemplateFile writes a small PDF
 * into a temporary folder, and the Field helper opens it and hands back its only field. Expected
 * sizes are derived from measured text and not written down as widths, so they hold whatever the
 * font's measures are.
 */
using Corvane.LogBook.Printing;
using Corvane.TestKit;
using PdfSharp.Drawing;
using PdfSharp.Pdf;
using PdfSharp.Pdf.IO;

namespace Corvane.LogBook.Tests.Printing;

public sealed class PdfTemplateTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    /// <summary>
    /// Each row pairs a fault with the action that brings it about at the given path. NotFound
    /// writes nothing at all. For NoKnownField the names are near misses: tank5_name is one tank
    /// too many, and sites has one letter too many, so a loose comparison of names would show here.
    /// </summary>
    public static TheoryData<PdfTemplateFault, Action<string>> NoTemplates => new()
    {
        { PdfTemplateFault.NotFound, _ => { } },
        { PdfTemplateFault.Unreadable, path => File.WriteAllText(path, "My dives") },
        { PdfTemplateFault.Unreadable, path => Damage(new TemplateFile().Field("site", 0, 0, 50, 10).Save(path)) },
        { PdfTemplateFault.NoKnownField, path => new TemplateFile().Field("tank5_name", 0, 0, 50, 10).Field("sites", 0, 0, 50, 10).Save(path) },
        { PdfTemplateFault.SeveralPages, path => { var file = new TemplateFile().Field("site", 0, 0, 50, 10); file.AddPage(); file.Save(path); } },
        { PdfTemplateFault.NeedsPassword, path => Protect(new TemplateFile().Field("site", 0, 0, 50, 10).Save(path)) },
    };

    /// <summary>
    /// The rows hold delegates, which a test runner cannot serialize, so they are enumerated only
    /// when the test runs.
    /// </summary>
    [Theory]
    [MemberData(nameof(NoTemplates), DisableDiscoveryEnumeration = true)]
    public void A_file_that_cannot_serve_is_refused_with_its_reason(PdfTemplateFault reason, Action<string> write)
    {
        var path = _folder.File("template.pdf");
        write(path);
        Assert.Equal(reason, Assert.Throws<PdfTemplateException>(() => PdfTemplate.Open(path)).Fault);
    }

    [Theory]
    [InlineData("tank4_start_pressure")]
    [InlineData("weather_image")]
    [InlineData("dive_graph")]
    public void One_known_field_is_enough(string name) => Assert.Equal(name, Field(new TemplateFile().Field(name, 0, 0, 50, 10)).Title);

    /// <summary>
    /// Either level may hold the known name: in dive.site it is the child's, in site.1 the group's.
    /// </summary>
    [Theory]
    [InlineData("dive", "site", "site")]
    [InlineData("site", "1", "site")]
    public void A_field_in_a_group_has_the_name_that_is_known(string group, string name, string expected)
        => Assert.Equal(expected, Field(new TemplateFile().Field(name, 0, 0, 50, 10).In(group)).Title);

    [Fact]
    public void A_field_stands_where_the_page_has_it_and_looks_as_its_owner_says()
    {
        // Name, flags, alignment and font stand in the parent, the rectangle in the widget, so
        // both have to be read. PDF counts from the bottom: top 40 and height 20 on a page of 500
        // are stored as 440 to 460 and have to come back as 40.
        var field = Field(new TemplateFile().FieldWithPlace("site", 30, 40, 200, 20, "/Helv 12 Tf", TemplateFile.MultiLine, alignment: 2));
        Assert.Equal(("site", new XRect(30, 40, 200, 20), "/Helv 12 Tf", 2, true), (field.Title, field.Rect, field.Font, field.Alignment, field.IsOnlyMultiLine));
    }

    [Fact]
    public void A_field_that_says_nothing_looks_as_the_form_says()
    {
        // With font and alignment both null the field has neither entry, and the values come from
        // the form's own /DA and /Q.
        var field = Field(new TemplateFile().AllFields("/Helv 12 Tf").Field("site", 30, 40, 200, 20, font: null, alignment: null));
        Assert.Equal(("/Helv 12 Tf", 1), (field.Font, field.Alignment));
    }

    /// <summary>
    /// A size that is missing, zero or absurdly large becomes 10, while the font name beside it is
    /// kept. Colour operators may stand before or after the font.
    /// </summary>
    [Theory]
    [InlineData(null, "", 10)]
    [InlineData("/Helv 1e30 Tf", "Helv", 10)]
    [InlineData("/Helv 12 Tf 0 g", "Helv", 12)]
    [InlineData("0.1 0.2 0.3 rg /ArialMT 9.5 Tf", "ArialMT", 9.5)]
    [InlineData("/Helv 0 Tf 0 g", "Helv", 10)]
    [InlineData("/Helv Tf", "Helv", 10)]
    public void The_font_of_a_field_is_found_wherever_it_stands(string? font, string family, double size)
        => Assert.Equal((family, size), AnnotationDrawFunctions.GetFontFromField(Field(new TemplateFile().Field("site", 0, 0, 50, 10, font)), fontNameOverride: ""));

    /// <summary>Sizes that a text has at first, and in the end, when it takes this part of its field's width.</summary>
    [Theory]
    [InlineData(10, 0.94, 10)]
    [InlineData(10, 0.96, 9)]
    [InlineData(10.5, 100, 2.5)]
    public void A_line_gets_smaller_until_it_fits(double size, double partOfWidth, double expected)
    {
        // Dividing by the part makes the field just so wide that the text takes that part of it.
        // At 0.94 the size stays 10; at 0.96 it drops to 9, so some margin is kept. The last row
        // can never fit and goes from 10.5 by whole points down to 2.5, where it stops.
        var text = new PaperText("Reef", PaperFont.Get("Inter"));
        var field = Field(new TemplateFile().Field("site", 0, 0, text.GetWidth(size) / partOfWidth, 10));
        Assert.Equal(expected, AnnotationDrawFunctions.FitFontToFieldWidth(text, size, field));
    }

    [Fact]
    public void A_paragraph_gets_smaller_by_quarters_until_it_fits()
    {
        var text = new PaperText("Reef\nWreck\nWall", PaperFont.Get("Inter"));
        // The field is as high as the text at 9.8, so 10 is too large and 9.75 is the first
        // quarter below that fits. The 501 lines further down fit at no size and end at the lower
        // limit of 3.
        var field = Field(new TemplateFile().Field("dive_notes", 0, 0, 200, text.GetHeight(9.8, 200)));
        Assert.Equal(9.75, AnnotationDrawFunctions.FitFontToFieldHeight(text, 10, field));
        Assert.Equal(3, AnnotationDrawFunctions.FitFontToFieldHeight(new(new string('\n', 500) + "end", PaperFont.Get("Inter")), 10, field));
    }

    /// <summary>
    /// A picture of 300 by 100 in a field of 200 by 100 shrinks by two thirds to 200 by 66.67, and
    /// half of the height left over, 16.67, goes above it. In a multi-line field the picture stands
    /// at the top, so y is 0.
    /// </summary>
    [Theory]
    [InlineData(20, 20, 100, 50, 1, 0, 40, 15, 20, 20)]
    [InlineData(300, 100, 200, 100, 0, 0, 0, 16.67, 200, 66.67)]
    [InlineData(150, 100, 200, 100, 1, 0, 25, 0, 150, 100)]
    [InlineData(20, 20, 100, 50, 2, TemplateFile.MultiLine, 80, 0, 20, 20)]
    public void A_picture_keeps_its_form_and_is_never_enlarged(
        double width, double height, double fieldWidth, double fieldHeight, int alignment, int flags, double x, double y, double drawnWidth, double drawnHeight)
    {
        var field = Field(new TemplateFile().Field("weather_image", 0, 0, fieldWidth, fieldHeight, flags: flags, alignment: alignment));
        var place = AnnotationDrawFunctions.GetAlignedPosition(field, new(width, height));
        Assert.Equal((x, y, drawnWidth, drawnHeight), (Round(place.X), Round(place.Y), Round(place.Width), Round(place.Height)));

        static double Round(double value) => Math.Round(value, 2);
    }

    private static void Damage(string path)
    {
        using var document = PdfReader.Open(path, PdfDocumentOpenMode.Modify);
        // The file stays a well-formed PDF, but its list of annotations holds a number where a
        // dictionary belongs, so the failure comes only when fields are read.
        document.Pages[0].Elements["/Annots"] = new PdfArray(document, new PdfInteger(7));
        document.Save(path);
    }

    private static void Protect(string path)
    {
        using var document = PdfReader.Open(path, PdfDocumentOpenMode.Modify);
        (document.SecuritySettings.UserPassword, document.SecuritySettings.OwnerPassword) = ("reef", "wreck");
        document.Save(path);
    }

    /// <summary>
    /// Single throws unless the template yields exactly one known field. The template is already
    /// disposed when the caller gets the field, so a FormField has to stay readable without it.
    /// </summary>
    private FormField Field(TemplateFile file)
    {
        using var template = PdfTemplate.Open(file.Save(_folder.File("template.pdf")));
        return template.Fields.Single();
    }
}
