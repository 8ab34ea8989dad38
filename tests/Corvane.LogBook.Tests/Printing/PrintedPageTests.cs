/*
 * Prints dives through PdfWriterDiveLogPdfPrinter and reads the result back with command line
 * programs, so that the tests don't rely on the library that wrote it. The constructor saves a
 * standard template; a test that needs other fields saves its own over the same path before it
 * prints. Model builds the data of one dive, and Print opens the printer, adds the dives in order
 * and closes it for the report. Print writes to the same file each time, so a second call in one
 * test adds pages to the first one's.
 */
using System.Globalization;
using Corvane.LogBook.Printing;
using Corvane.TestKit;
using PdfSharp.Drawing;
using PdfSharp.Pdf.IO;
using SkiaSharp;

namespace Corvane.LogBook.Tests.Printing;

/// <summary>What stands on paper, as other programs read it.</summary>
public sealed class PrintedPageTests : IDisposable
{
    private static readonly XRect Notes = new(20, 200, 360, 280);

    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly string _template;

    public PrintedPageTests()
    {
        // Skipping in the constructor covers all tests of the class, before any of them starts a
        // program.
        Assert.SkipUnless(OperatingSystem.IsLinux(), "The programs that read the pages are installed on Linux only.");
        _template = new TemplateFile()
            .Field("site", 20, 20, 360, 20)
            .Field("dive_graph", 20, 50, 360, 140)
            .Field("dive_notes", Notes.X, Notes.Y, Notes.Width, Notes.Height, flags: TemplateFile.MultiLine)
            .Save(_folder.File("template.pdf"));
    }

    public void Dispose()
    {
        _folder.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void Each_dive_has_a_page_of_its_own_and_pages_follow_those_that_were_there()
    {
        var (printed, report) = Print(Model(("site", "Reef")), Model(("site", "Wreck"), ("dive_notes", "Two turtles")));
        // Two dives on a template of one page give two printed pages. PrintedFields holds site,
        // which both dives fill, but not dive_notes, which only the second one has.
        Assert.Equal((2, 1), (report.PrintedPages, report.TemplatePages));
        Assert.Equal(["site"], report.PrintedFields);

        Print(Model(("site", "Wall")));

        Assert.Equal(["Reef", "Wreck Two turtles", "Wall"], Enumerable.Range(1, 3).Select(page => printed.ReadText(page)));
        // The values have to be drawn as page content: pdfinfo finds no form, and further down no
        // page has an annotation left.
        Assert.Contains("none", printed.Ask("pdfinfo", printed.Path).Split('\n').Single(line => line.StartsWith("Form:")));
        using var document = PdfReader.Open(printed.Path, PdfDocumentOpenMode.Import);
        foreach (var page in document.Pages) Assert.Equal((400, 500, 0), (page.Width.Point, page.Height.Point, page.Annotations.Count));
    }

    /// <summary>
    /// With no further arguments the site itself has to be read back; otherwise any one of the
    /// given texts will do, since a program may give back an accent composed or as a separate mark.
    /// </summary>
    [Theory]
    [InlineData("水中洞窟")]
    [InlineData("Олег Жуков, 山田 太郎, Zoë Šťastná")]
    [InlineData("Ha\u030Alo\u0308", "Håloe\u0308", "Hålö")]
    [InlineData("Half # a fish, \tand a\u00ADnother", "Half \uFFFD a fish, and another")]
    [InlineData("\U0001F1EA\U0001F1EC", "EG")]
    [InlineData("Blue\r\nHole", "Blue Hole")]
    public void Letters_of_any_language_are_found_on_the_page(string site, params string[] found)
    {
        // Half of a surrogate pair can't be kept in an attribute, whose strings are stored as
        // UTF-8, so # holds its place until the test runs. On paper it becomes U+FFFD.
        var (printed, report) = Print(Model(("site", site.Replace('#', '\uD83D'))));
        Assert.Contains(printed.ReadText(), found is [] ? [site] : found);
        Assert.Empty(report.Messages);
    }

    /// <summary>A program that reads the page turns round what runs from right to left. Letters that stand backwards come out backwards.</summary>
    [Theory]
    [InlineData("מערת הכרישים", "111111111111")]
    [InlineData("הצוק (צפון)", "11111111111")]
    [InlineData("رأس محمد", "11111111")]
    [InlineData("Reef שלום", "000001111")]
    public void What_runs_from_right_to_left_does_so_on_paper(string site, string levels)
    {
        // One digit for each UTF-16 unit, odd for right to left: "Reef שלום" has five zeros, blank
        // included, and four ones.
        using var _ = new ScriptedDirections(levels);
        var (printed, report) = Print(Model(("site", site)), Model(("site", site)));
        // Direction marks and other invisible format characters are dropped before comparing,
        // since the reading program may put them in. The second page shows that the text comes out
        // right again when its letters have been used before.
        Assert.Equal([site, site], Enumerable.Range(1, 2).Select(page => string.Concat(printed.ReadText(page).Where(letter => char.GetUnicodeCategory(letter) != UnicodeCategory.Format))));
        Assert.Empty(report.Messages);
        // A whole font would be larger.
        Assert.InRange(new FileInfo(printed.Path).Length, 0, 300_000);
    }

    [Fact]
    public void Arabic_letters_are_joined()
    {
        var typeface = PaperFont.Get("Inter").Find(new('ب'), PaperFont.Get("Inter").Main);
        Assert.SkipWhen(typeface is null, "This machine has no Arabic font.");
        // Three times the same letter in one word needs its initial, middle and final shape, hence
        // three different glyphs. Unjoined they would all be the same one.
        var word = typeface.Join([.. Enumerable.Repeat(new PaperLetter(new('ب'), typeface, Level: 1), 3)]);
        Assert.Equal(3, word.SelectMany(letter => letter.Sign!.Glyphs).DistinctBy(glyph => glyph.Id).Count());
    }

    [Fact]
    public void An_emoji_is_a_small_drawing_that_a_search_finds()
    {
        const string Fish = "🐠";
        Assert.SkipWhen(SKFontManager.Default.MatchCharacter(char.ConvertToUtf32(Fish, 0)) is null, "This machine has no emoji.");
        var (printed, _) = Print(Model(("site", $"Reef {Fish}\u200D{Fish} end")));
        // The two fish are joined by a zero width joiner when printed, yet have to be found side
        // by side without it.
        Assert.Contains(Fish + Fish, printed.ReadText());
    }

    [Theory]
    [InlineData(TemplateFile.MultiLine)]
    [InlineData(TemplateFile.MultiLine | TemplateFile.DoNotScroll)]
    public void Long_notes_are_set_so_small_that_all_of_them_fit(int flags)
    {
        new TemplateFile().Field("dive_notes", Notes.X, Notes.Y, Notes.Width, Notes.Height, flags: flags).Save(_template);
        var chinese = string.Concat(Enumerable.Repeat("能见度非常好，水温是二十六度。", 60));
        // Each part is hard to break in its own way: sentences with blanks, Chinese without any,
        // and 200 letters that offer no place to break. The empty lines at the end must not count
        // as lost text.
        var notes = string.Concat(Enumerable.Repeat("A turtle swam towards the old wreck. ", 60)) + "\r\n" + chinese + "\n" + new string('w', 200) + " end\n\n";
        var (printed, report) = Print(Model(("dive_notes", notes)));

        Assert.Empty(report.Messages);
        // Blanks are left out because a line may break where the notes have none, which a reader
        // reports as white space.
        static string Letters(string text) => string.Concat(text.Where(letter => !char.IsWhiteSpace(letter)));
        Assert.Equal(Letters(notes), Letters(printed.ReadText(area: Notes)));
        // The same letters from the whole page as from the field's area mean that nothing was
        // drawn outside or twice.
        Assert.Equal(Letters(notes), Letters(printed.ReadText()));
        // A Chinese comma or full stop must not begin a line; it has to stay with the character
        // before it.
        Assert.DoesNotContain(printed.Ask("pdftotext", "-layout", printed.Path, "-").Split('\n'), line => line.TrimStart() is ['，' or '。', ..]);
    }

    [Fact]
    public void A_long_text_stays_on_the_only_line_of_its_field()
    {
        const string Site = "The outer wall of the second island, north of the lighthouse";
        new TemplateFile().Field("site", 20, 20, 200, 30).Save(_template);
        var (printed, _) = Print(Model(("site", Site)));
        // The layout mode keeps line breaks, so a wrapped text would fail here, whereas ReadText
        // would turn the break into a blank and hide it.
        Assert.Equal(Site, printed.Ask("pdftotext", "-layout", printed.Path, "-").Trim());
    }

    /// <summary>Lines that fill their field exactly are whole; one letter too many is one that is missing.</summary>
    [Fact]
    public void A_text_that_just_fits_is_whole()
    {
        var text = new PaperText("Reef\nWreck\nWall", PaperFont.Get("Inter"));
        var line = new PaperText("Reef and wall", PaperFont.Get("Inter"));
        // A measuring context is enough, because only the returned values matter and nothing has
        // to be saved.
        using var page = new PaperPage(XGraphics.CreateMeasureContext(new(500, 500), XGraphicsUnit.Point, XPageDirection.Downwards));
        foreach (var size in new[] { 3, 7.3, 10 })
        {
            var (height, width) = (text.GetHeight(size, 200), line.GetWidth(size));
            // True means that the whole text was drawn. The exact height and width have to pass at
            // uneven sizes such as 7.3 too, where rounding could cost the last line or letter,
            // while 1 point less in height or 0.1 in width has to fail.
            Assert.Equal((true, false), (text.DrawParagraph(page, new(0, 0, 200, height), size), text.DrawParagraph(page, new(0, 0, 200, height - 1), size)));
            Assert.Equal((true, false), (line.DrawLine(page, new(0, 0, width, 20), size, 0), line.DrawLine(page, new(0, 0, width - 0.1, 20), size, 0)));
        }
    }

    [Fact]
    public void What_has_no_room_even_in_the_smallest_letters_ends_in_an_ellipsis_and_is_reported()
    {
        var endless = string.Concat(Enumerable.Repeat("A turtle swam towards the old wreck. ", 2000));
        var (printed, report) = Print(Model(("dive_notes", endless), ("site", endless)));

        // Messages follow the order of the fields in the template, site first, although the model
        // was given dive_notes first.
        Assert.Equal(["DrawTextForField[site]: The text is too long for its field", "DrawTextForField[dive_notes]: The text is too long for its field"], report.Messages);
        Assert.EndsWith("…", printed.ReadText(area: Notes));
        Assert.EndsWith("…", printed.ReadText(area: new(20, 20, 360, 20)));
    }

    [Fact]
    public void The_profile_is_no_picture_and_carries_no_font()
    {
        var dive = StoredDives.Of(SampleDives.TrimixWreck());
        var model = Model();
        model.PrintableDiveLogPlotModel = PrintableDiveLogPlotModelFactory.BuildPrintableDiveLogPlotModel(dive, dive.DiveLogSamples);
        var (printed, report) = Print(model);

        Assert.Empty(report.Messages);
        // Both programs print two heading lines even when they find nothing, so two lines mean no
        // picture and no font.
        Assert.Equal(2, printed.Ask("pdfimages", "-list", printed.Path).Split('\n', StringSplitOptions.RemoveEmptyEntries).Length);
        Assert.Equal(2, printed.Ask("pdffonts", printed.Path).Split('\n', StringSplitOptions.RemoveEmptyEntries).Length);
        Assert.InRange(new FileInfo(printed.Path).Length, 5_000, 60_000);
        // The sea in front of the dive's way down is blank, and the water above the wreck has the colour of the profile.
        printed.Ask("pdftoppm", "-r", "72", "-png", "-singlefile", printed.Path, _folder.File("page"));
        // At 72 dots per inch one pixel is one point, so pixels are addressed in the same units as
        // the template's fields.
        using var page = SKBitmap.Decode(_folder.File("page.png"));
        Assert.Equal(SKColors.White, page.GetPixel(10, 120));
        Assert.NotEqual(SKColors.White, page.GetPixel(150, 120));
    }

    [Fact]
    public void A_field_whose_picture_is_missing_costs_no_other()
    {
        // The failing picture stands between two text fields, so buddy shows that printing goes on
        // after the failure.
        new TemplateFile().Field("site", 20, 20, 360, 20).Field("weather_image", 20, 50, 20, 20).Field("buddy", 20, 80, 360, 20).Save(_template);
        var model = Model(("site", "Reef"), ("buddy", "Ana"));
        model.ImageFieldsDictionary["weather_image"] = "../../Inter-LICENSE";
        var (printed, report) = Print(model);

        Assert.Equal("Reef Ana", printed.ReadText());
        Assert.Equal(["site", "buddy"], report.PrintedFields);
        Assert.Equal(["DrawImageForField[weather_image]: Image ../../Inter-LICENSE does not exist"], report.Messages);
        var file = report.ToFileReportJson().FromJson<Newtonsoft.Json.Linq.JObject>()!;
        Assert.Equal(["DiveId", "Name", "TemplatePages", "PrintedPages", "Exception", "AnnotationsNotPrinted", "Messages"], file.Properties().Select(property => property.Name));
        // The names of tank fields are listed once with the number left open, as tank{0}_name. A
        // field that was printed, such as site, must not be listed.
        var missing = file["AnnotationsNotPrinted"]!.Select(name => (string)name!).ToList();
        Assert.Equal((true, true, false), (missing.Contains("tank{0}_name"), missing.Contains("_image"), missing.Contains("site")));
    }

    private static DiveLogPrintingModel Model(params (string Field, string Text)[] fields)
    {
        var model = new DiveLogPrintingModel("1");
        foreach (var (field, text) in fields) model.TextFieldsDictionary[field] = text;
        return model;
    }

    /// <summary>
    /// The report comes from Close, which also has to run before the file is read; the using
    /// declaration disposes the printer after that. Dives are numbered from 0 in each call, even
    /// when the file already has pages.
    /// </summary>
    private (PrintedFile File, DiveLogPdfPrinterReport Report) Print(params DiveLogPrintingModel[] dives)
    {
        var file = new PrintedFile(_folder.File("printed.pdf"));
        using var printer = new PdfWriterDiveLogPdfPrinter();
        printer.Open(_template, file.Path);
        foreach (var (index, dive) in dives.Index()) printer.AddDiveLogPrintingModelToDocument(dive, index);
        return (file, printer.Close());
    }

    /// <summary>The window, which knows one text.</summary>
    private sealed class ScriptedDirections : ITextDirections, IDisposable
    {
        /// <summary>
        /// The port is static and shared, so the former one is kept and put back on Dispose;
        /// otherwise later tests would get these levels for their own texts.
        /// </summary>
        private readonly ITextDirections _former = MachinePorts.TextDirections;
        private readonly int[] _levels;

        public ScriptedDirections(string levels)
        {
            _levels = [.. levels.Select(level => level - '0')];
            MachinePorts.TextDirections = this;
        }

        /// <summary>
        /// The text is not looked at, so a test may print only the one text that its levels were
        /// written for.
        /// </summary>
        public int[] GetLevels(string text) => _levels;

        public void Dispose() => MachinePorts.TextDirections = _former;
    }
}
