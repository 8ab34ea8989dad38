/*
 * Checks the templates and pictures that ship with the program against the names the code uses.
 * The template tests open the real PDFs and compare their fields with the printing model and with
 * the page's bounds. The last test compares file names in the Images folder with the values a dive
 * can have. A new field, choice or dive computer therefore fails here until its template or
 * picture is there too.
 */
using Corvane.LogBook.Details;
using Corvane.LogBook.Printing;

namespace Corvane.LogBook.Tests.Printing;

public sealed class ShippedTemplatesTests
{
    /// <summary>
    /// Only the first four layouts have a shipped file; the choice after them stands for the
    /// diver's own.
    /// </summary>
    public static TheoryData<string> Templates => [.. PdfTemplateSelection.PageLayoutOptions.Take(4).Select(option => option.FileName)];

    [Theory]
    [InlineData("CorvaneLetter_4tx")]
    [InlineData("CorvaneA4_4tx")]
    public void A_whole_page_has_a_field_for_everything_that_is_known_of_a_dive(string template)
    {
        // Four empty tanks are enough to make the factory enter the field names of all four,
        // though they have no values.
        var known = DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(new()
        {
            DiveID = "1", DiveLogHeader = new(), DiveLogFooter = new(), FinalLog = new(), DiveLogDetails = new("1") { TankProfileData = new("""{"TankData":[{},{},{},{}]}""") },
        });
        // Of the names that end in "notes" only dive_notes is expected. The graph is in neither
        // dictionary and is added by hand.
        var all = known.TextFieldsDictionary.Keys.Where(name => name == "dive_notes" || !name.EndsWith("notes", StringComparison.Ordinal))
            .Concat(known.ImageFieldsDictionary.Keys).Append(DiveLogPrintingModel.DIVE_GRAPH_FIELD);
        // Sorted lists are compared, so a missing, an unknown and a doubled field all fail.
        Assert.Equal(all.Order(StringComparer.Ordinal), Fields(template).Select(field => field.Title).Order(StringComparer.Ordinal));
    }

    [Theory]
    [MemberData(nameof(Templates))]
    public void No_field_lies_over_another_or_leaves_the_page(string template)
    {
        var fields = Fields(template);
        // The ordinal comparison takes each pair of titles once and keeps a field from meeting
        // itself. Fields may touch: a common strip of up to 0.01 points is let through as
        // rounding.
        var overlapping =
            from field in fields
            from other in fields
            where string.CompareOrdinal(field.Title, other.Title) < 0
            let common = PdfSharp.Drawing.XRect.Intersect(field.Rect, other.Rect)
            where common is { IsEmpty: false, Width: > 0.01, Height: > 0.01 }
            select $"{field.Title} and {other.Title}";
        Assert.Empty(overlapping);
        using var opened = PdfTemplate.Open(PathOf(template));
        var page = new PdfSharp.Drawing.XRect(0, 0, opened.Page.Width.Point, opened.Page.Height.Point);
        Assert.All(fields, field => Assert.True(page.Contains(field.Rect), field.Title));
    }

    [Fact]
    public void Every_choice_and_every_dive_computer_has_its_picture()
    {
        DetailChoices[] choices =
        [
            DiveDetailsDropdownValueFactory.Weather, DiveDetailsDropdownValueFactory.Platform, DiveDetailsDropdownValueFactory.Environment, DiveDetailsDropdownValueFactory.Conditions,
            DiveDetailsDropdownValueFactory.Dress, DiveDetailsDropdownValueFactory.Apparatus, DiveDetailsDropdownValueFactory.ThermalComfort, DiveDetailsDropdownValueFactory.Workload,
            DiveDetailsDropdownValueFactory.Problems, DiveDetailsDropdownValueFactory.Malfunctions, DiveDetailsDropdownValueFactory.Symptoms, DiveDetailsDropdownValueFactory.ExposureToAltitude,
        ];
        var models = DiveComputerModels.All.Select(model => model.Name).Append(DiveComputersConstId.Unknown);
        // An empty key means no choice and needs no picture. A slash can't be part of a file name,
        // so a value like "A/B" looks for a picture called "AB".
        var wanted = choices.SelectMany(list => list.Keys).Where(value => value.Length > 0).Concat(models).Select(value => value.Replace("/", ""));
        var pictures = Directory.GetFiles(Path.Combine(PDFContstants.TemplatesFolder, "Images")).Select(path => Path.GetFileNameWithoutExtension(path));
        // Only missing pictures count; further files in the folder do no harm. Upper and lower
        // case have to match.
        Assert.Empty(wanted.Except(pictures));
    }

    private static string PathOf(string template) => Path.Combine(PDFContstants.TemplatesFolder, template + ".pdf");

    private static List<FormField> Fields(string template)
    {
        using var opened = PdfTemplate.Open(PathOf(template));
        // The fields are copied into a list before the template is closed.
        return [.. opened.Fields];
    }
}
