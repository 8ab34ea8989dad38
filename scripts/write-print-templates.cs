/*
 * Generates four PDF forms of one page each, and the PNG pictures for the values of a dive, into
 * the resources of the log book. WholePage and SmallPage lay out a Page from top to bottom, with y
 * as the running position. Page draws labels and lines as fixed content and adds an empty form
 * field for each value, and its Save joins the fields into a form and writes the file. Pictures
 * works apart from this and renders a glyph for each choice.
 */
#:project ../src/Corvane.LogBook/Corvane.LogBook.csproj
#:package SkiaSharp.NativeAssets.Linux
#:package Material.Icons.Avalonia
#:property PublishAot=false

// Writes the pages that dives are printed on, and the pictures on them, anew: dotnet run scripts/write-print-templates.cs
// A page is a form. Its fields have the names of DiveLogPrintingModelFactory, so that divers can lay out pages of their own.
using Corvane.LogBook.Details;
using Material.Icons;
using PdfSharp.Drawing;
using PdfSharp.Fonts;
using PdfSharp.Pdf;
using SkiaSharp;

// The paths start at the current directory, so the script has to be run from the root of the
// repository.
var resources = Path.Combine(Directory.GetCurrentDirectory(), "src", "Corvane.LogBook", "Resources");
var templates = Directory.CreateDirectory(Path.Combine(resources, "PdfTemplates")).FullName;
// This has to come before the first page is laid out, since each label makes an XFont and that
// asks the resolver for its font.
GlobalFontSettings.FontResolver = new InterOnly(Path.Combine(resources, "Inter-Regular.ttf"));

Pictures.Write(Directory.CreateDirectory(Path.Combine(templates, "Images")).FullName);
// Sizes are in points, 72 to the inch: Letter is 8.5 by 11 inches, thus 612 by 792. The sizes of
// A4 are rounded to whole points.
WholePage("Letter", 612, 792).Save(Path.Combine(templates, "CorvaneLetter_4tx.pdf"));
WholePage("A4", 595, 842).Save(Path.Combine(templates, "CorvaneA4_4tx.pdf"));
SmallPage("Personal Organizer", Millimetres(96), Millimetres(172), textSize: 6.5).Save(Path.Combine(templates, "CorvanePersonal_4tx.pdf"));
SmallPage("Binder", Millimetres(118), Millimetres(188), textSize: 7).Save(Path.Combine(templates, "CorvaneBinder_4tx.pdf"));

// An inch has 25.4 millimetres and 72 points, so 96 millimetres become about 272 points.
static double Millimetres(double length) => length / 25.4 * 72;

// Everything that is known of a dive. The left margin has room for the holes of the binder.
static Page WholePage(string name, double width, double height)
{
    const double Left = 57, Top = 30, Bottom = 26, Gap = 9;
    var page = new Page(name, width, height);
    // The right margin is 34 points. On A4 this leaves a room of 595 - 34 - 57 = 504 points, on
    // Letter 521.
    var (right, room) = (width - 34, width - 34 - Left);

    var y = Top;
    page.Cell("Site", "site", Left, y, room - 90, 20);
    page.Cell("Dive", "dive_number", right - 80, y, 80, 20, Align.Right);
    y += 33;
    // The shares have to add up to 1, or the last column does not end at the right margin.
    var columns = page.Columns(Left, room, 0.36, 0.30, 0.18, 0.16);
    page.Cell("Location", "location", columns[0], y, 10);
    page.Cell("Buddy", "buddy", columns[1], y, 10);
    page.Cell("Date", "date", columns[2], y, 10);
    page.Cell("Time", "time", columns[3], y, 10, Align.Right);
    y += 25;

    page.Line(Left, right, y);
    // The graph grows with the page, while the rows around it have fixed heights. Whatever is
    // added to it is taken from the notes.
    var graphHeight = height * 0.26;
    page.Field("dive_graph", new(Left, y + 4, room, graphHeight));
    y += graphHeight + 7;
    columns = page.Columns(Left, room, 1 / 3.0, 1 / 3.0, 1 / 3.0);
    page.Text("depth_max", new(columns[0].Left, y, columns[0].Width, 15), 10.5);
    page.Text("depth_average", new(columns[1].Left, y, columns[1].Width, 15), 10.5, Align.Centre);
    page.Text("bottomtime", new(columns[2].Left, y, columns[2].Width, 15), 10.5, Align.Right);
    y += 15 + Gap / 2;

    page.Line(Left, right, y);
    y += Gap - 3;
    // The tanks take 68 percent of the width, and the gases stand beside them, 14 points away.
    // Both blocks start at the same y.
    var tanks = room * 0.68;
    page.Tanks(Left, y, tanks, rowHeight: 12.5, textSize: 9);
    var gases = (Left: Left + tanks + 14, Width: room - tanks - 14);
    page.Cell("Open-circuit gases", "oc_gases", gases, y, 9);
    page.Cell("Closed-circuit gases", "cc_gases", gases, y + 20, 9);
    page.Cell("Tank size", "tank_size", gases, y + 40, 9);
    // The 60 points cover the taller of the two blocks: the tanks need 7 + 4 * 12.5 = 57, and the
    // gases 40 + 7 + 12 = 59. More rows or larger text need more here.
    y += 60 + Gap / 2;

    page.Line(Left, right, y);
    y += Gap - 3;
    columns = page.Columns(Left, room, 0.25, 0.25, 0.25, 0.25);
    (string Label, string Name)[] cells =
    [
        ("Weather", "weather"), ("Water", "environment"), ("Conditions", "conditions"), ("Entry", "platform"),
        ("Suit", "dress"), ("Apparatus", "apparatus"), ("Thermal comfort", "thermal_comfort"), ("Workload", "workload"),
        ("Problems", "problems"), ("Equipment malfunction", "equipment_malfunction"), ("Symptoms", "any_symptoms"), ("Exposure to altitude", "exposure_to_altitude"),
    ];
    // Fills the rows from left to right. The whole-number division gives the row: index 5 is in
    // column 1 of row 1, 22 points below the first.
    foreach (var (index, (label, field)) in cells.Index()) page.PictureCell(label, field, columns[index % 4], y + index / 4 * 22, 9);
    // Twelve cells in four columns make three rows. This count does not follow the array, so a
    // thirteenth cell would run into the figures below.
    y += 3 * 22 + 1;
    // There are eight columns for seven figures, so the last place stays empty.
    columns = page.Columns(Left, room, 0.125, 0.125, 0.125, 0.125, 0.125, 0.125, 0.125, 0.125);
    (string Label, string Name)[] figures =
    [
        ("Water, lowest", "min_temp"), ("highest", "max_temp"), ("average", "avg_temp"), ("Air", "air_temp"),
        ("Visibility", "visibility"), ("Surface, mbar", "surface_pressure"), ("Weight", "weight"),
    ];
    foreach (var (index, (label, field)) in figures.Index()) page.Cell(label, field, columns[index], y, 9);
    y += 20 + Gap / 2;

    page.Line(Left, right, y);
    y += Gap - 3;
    const double ComputerRow = 17.5;
    // The block of the dive computer is placed from the bottom edge upwards, at 842 - 26 - 52.5 =
    // 763.5 on A4.
    var computer = height - Bottom - 3 * ComputerRow;
    // The notes take what is left between the rows above and the block of the computer: about 247
    // points on A4 and 210 on Letter. Each change of height further up changes this one, and the
    // area must not become negative.
    page.Notes(new(Left, y, room, computer - Gap - y), 9.5);

    page.Line(Left, right, computer - 5);
    page.Field("dive_computer_image", new(Left, computer + 6, 36, 36), Align.Centre);
    // The columns begin 42 points in, to clear the picture of 36 points and a gap of 6.
    columns = page.Columns(Left + 42, room - 42, 0.19, 0.16, 0.16, 0.16, 0.17, 0.16);
    (string Label, string Name)[] facts =
    [
        ("Dive computer", "model"), ("Serial number", "serial_number"), ("Firmware", "firmware_version"), ("Log version", "log_version"),
        ("Battery", "battery_type"), ("Battery, start V", "battery_v_start"),
        ("Mode", "mode"), ("Decompression model", "deco_model"), ("Conservatism", "conservatism"), ("End surface GF", "end_surface_gf"),
        ("CNS, start %", "cns_start"), ("Battery, end V", "battery_v_end"),
        ("Recorded units", "recorded_units"), ("Salinity", "salinity_settings"), ("Sample rate, ms", "sample_rate"), ("Daylight saving", "daylight_savings"),
        ("CNS, end %", "cns_end"), ("Time zone, min", "timezone_offset"),
    ];
    // Six facts to a row, in the order of the array, so inserting one moves all that follow. A
    // cell of this size is 7 + 9 = 16 points high and fits into a row of 17.5.
    foreach (var (index, (label, field)) in facts.Index()) page.Cell(label, field, columns[index % 6], computer + index / 6 * ComputerRow, 6.5);
    return page;
}

// What a diver wants to have at hand.
static Page SmallPage(string name, double width, double height, double textSize)
{
    const double Left = 37, Top = 15, Bottom = 14;
    var page = new Page(name, width, height);
    // The right margin is 15 points, much narrower than the left one of 37.
    var (right, room) = (width - 15, width - 15 - Left);

    var y = Top;
    page.Cell("Site", "site", Left, y, room - 40, 12);
    page.Cell("Dive", "dive_number", right - 36, y, 36, 12, Align.Right);
    y += 22;
    var columns = page.Columns(Left, room, 0.62, 0.38);
    page.Cell("Location", "location", columns[0], y, textSize);
    page.Cell("Date", "date", columns[1], y, textSize, Align.Right);
    // The steps grow with the text size, because the two formats that use this layout pass
    // different sizes.
    y += textSize + 9;
    page.Cell("Buddy", "buddy", columns[0], y, textSize);
    page.Cell("Time", "time", columns[1], y, textSize, Align.Right);
    y += textSize + 11;

    page.Line(Left, right, y);
    var graphHeight = height * 0.215;
    page.Field("dive_graph", new(Left, y + 2, room, graphHeight));
    y += graphHeight + 4;
    columns = page.Columns(Left, room, 0.30, 0.36, 0.34);
    page.Text("depth_max", new(columns[0].Left, y, columns[0].Width, 10), textSize);
    page.Text("depth_average", new(columns[1].Left, y, columns[1].Width, 10), textSize, Align.Centre);
    page.Text("bottomtime", new(columns[2].Left, y, columns[2].Width, 10), textSize, Align.Right);
    y += 12;

    page.Line(Left, right, y);
    y += 4;
    page.Tanks(Left, y, room, textSize + 2.5, textSize);
    // Five row heights leave room for the line of labels and the four tanks. At text size 6.5 the
    // tanks need 7 + 4 * 9 = 43 points, and 46 are set aside.
    y += 5 * (textSize + 2.5) + 1;

    page.Line(Left, right, y);
    y += 4;
    // As on the large page, the notes get the rest of the height. For 172 millimetres that is
    // about 229 points.
    page.Notes(new(Left, y, room, height - Bottom - y), textSize + 0.5);
    return page;
}

/// <summary>
/// The numbers are written into the form as the /Q entry of a field, where PDF defines 0 as left, 1
/// as centred and 2 as right. They must not be renumbered.
/// </summary>
internal enum Align
{
    Left = 0,
    Centre = 1,
    Right = 2,
}

/// <summary>A template of one page. Places are in points from its top left corner.</summary>
internal sealed class Page
{
    /// <summary>
    /// PDF counts the flags of a field from bit 1, so Multiline, bit 13, is 1 &lt;&lt; 12.
    /// </summary>
    private const int Multiline = 1 << 12;
    /// <summary>
    /// Bit 17 in the count of PDF.
    /// </summary>
    private const int PushButton = 1 << 16;
    /// <summary>
    /// Shared by the labels and by the fields under them. Cell, Tanks and Notes move their fields
    /// down by this much.
    /// </summary>
    private const double LabelHeight = 7;

    private readonly PdfDocument _document = new();
    private readonly PdfPage _page;
    private readonly XGraphics _graphics;
    /// <summary>
    /// Gathers a reference to each field while the page is laid out. Save hands the array to the
    /// form.
    /// </summary>
    private readonly PdfArray _fields;

    public Page(string name, double width, double height)
    {
        (_document.Info.Title, _document.Info.Creator) = ($"Dive log page, {name}", "Corvane");
        _page = _document.AddPage();
        (_page.Width, _page.Height) = (XUnit.FromPoint(width), XUnit.FromPoint(height));
        // The page has its size by now, which the graphics need to place what is drawn from the
        // top left corner.
        _graphics = XGraphics.FromPdfPage(_page);
        _fields = new PdfArray(_document);
        // AddWidget expects this array to be there and only adds to it.
        _page.Elements["/Annots"] = new PdfArray(_document);
    }

    /// <summary>Side by side, by their shares of the width, with a gap after each but the last.</summary>
    public (double Left, double Width)[] Columns(double left, double width, params double[] shares)
    {
        const double Gap = 8;
        var columns = new (double, double)[shares.Length];
        for (var i = 0; i < shares.Length; i++)
        {
            // Adding one gap to the width lets each column carry its own gap, which is then taken
            // off again. With a width of 504 and four shares of 0.25, each gets 512 * 0.25 = 128
            // and is 120 wide: 4 * 120 + 3 * 8 = 504.
            var own = (width + Gap) * shares[i];
            columns[i] = (left, own - Gap);
            left += own;
        }

        return columns;
    }

    public void Line(double left, double right, double y) => _graphics.DrawLine(new XPen(XColors.Black, 0.3), left, y, right, y);

    /// <summary>
    /// Draws into the content of the page, so a label is not part of the form and stays as it is
    /// when the fields are filled in.
    /// </summary>
    public void Label(string text, double left, double y, double width, Align align = Align.Left)
    {
        var format = new XStringFormat
        {
            Alignment = align switch { Align.Right => XStringAlignment.Far, Align.Centre => XStringAlignment.Center, _ => XStringAlignment.Near },
            LineAlignment = XLineAlignment.Near,
        };
        _graphics.DrawString(text, new XFont("Inter", 5.5), new XSolidBrush(XColor.FromGrayScale(0.38)), new XRect(left, y, width, LabelHeight), format);
    }

    /// <summary>A value under its label.</summary>
    public void Cell(string label, string name, double left, double y, double width, double size, Align align = Align.Left)
    {
        Label(label, left, y, width, align);
        // The field is a quarter higher than its text, rounded up: size 9 gives 12 points, and the
        // whole cell is then 19 high. Callers have to step y by at least that much.
        Text(name, new(left, y + LabelHeight, width, Math.Ceiling(size * 1.25)), size, align);
    }

    public void Cell(string label, string name, (double Left, double Width) column, double y, double size, Align align = Align.Left)
        => Cell(label, name, column.Left, y, column.Width, size, align);

    /// <summary>With the value's picture at its left.</summary>
    public void PictureCell(string label, string name, (double Left, double Width) column, double y, double size)
    {
        const double Picture = 16, Indent = 20;
        // The picture has a field of its own, named after the value: "weather" gets
        // "weather_image". Whatever fills in the form has to use both names.
        Field(name + "_image", new(column.Left, y + 1.5, Picture, Picture), Align.Centre);
        Cell(label, name, column.Left + Indent, y, column.Width - Indent, size);
    }

    /// <summary>
    /// Makes sixteen fields, four values for each of four tanks, with names such as tank1_name and
    /// tank4_average_sac. The height used is LabelHeight plus four rows, and the caller moves y on
    /// by itself.
    /// </summary>
    public void Tanks(double left, double y, double width, double rowHeight, double textSize)
    {
        // A strip at the left for the numbers 1 to 4, which are drawn and are not fields. The
        // columns share the width that remains.
        const double Number = 11;
        var columns = Columns(left + Number, width - Number, 0.28, 0.22, 0.22, 0.28);
        (string Label, string Name)[] values = [("Tank", "name"), ("Start", "start_pressure"), ("End", "end_pressure"), ("Consumption", "average_sac")];
        foreach (var (column, (label, name)) in columns.Zip(values))
        {
            var align = name == "name" ? Align.Left : Align.Right;
            Label(label, column.Left, y, column.Width, align);
            for (var tank = 1; tank <= 4; tank++)
                Text($"tank{tank}_{name}", new(column.Left, y + LabelHeight + (tank - 1) * rowHeight, column.Width, rowHeight), textSize, align);
        }

        for (var tank = 1; tank <= 4; tank++)
            _graphics.DrawString($"{tank}", new XFont("Inter", textSize), XBrushes.Black, new XRect(left, y + LabelHeight + (tank - 1) * rowHeight, Number, rowHeight), XStringFormats.CenterLeft);
    }

    public void Notes(XRect area, double size)
    {
        Label("Notes", area.Left, area.Top, area.Width);
        // One point of air below the label is taken off the height as well, so that the field
        // still ends at the bottom of the area.
        Text("dive_notes", new(area.Left, area.Top + LabelHeight + 1, area.Width, area.Height - LabelHeight - 1), size, isMultiline: true);
    }

    public void Text(string name, XRect area, double size, Align align = Align.Left, bool isMultiline = false)
    {
        var field = AddWidget(name, area, align);
        field.Elements.SetName("/FT", "/Tx");
        // The name /Inter is looked up among the fonts that Save puts into the form, so the two
        // must agree. The invariant format keeps the point in 6.5: a comma from the culture of the
        // machine would make the entry unreadable as PDF. "0 g" is black.
        field.Elements.SetString("/DA", FormattableString.Invariant($"/Inter {size} Tf 0 g"));
        if (isMultiline) field.Elements.SetInteger("/Ff", Multiline);
    }

    /// <summary>For a picture. Programs that fill in forms know a field for pictures as a button.</summary>
    public void Field(string name, XRect area, Align align = Align.Left)
    {
        var field = AddWidget(name, area, align);
        field.Elements.SetName("/FT", "/Btn");
        // Without this flag, a field of type /Btn would be a check box.
        field.Elements.SetInteger("/Ff", PushButton);
    }

    /// <summary>
    /// Has to be the last call on a page, and only once: it closes the graphics, after which no
    /// line or label can be drawn.
    /// </summary>
    public void Save(string path)
    {
        // The font in which other programs show what is typed into the form.
        var font = new PdfDictionary(_document);
        font.Elements.SetName("/Type", "/Font");
        font.Elements.SetName("/Subtype", "/Type1");
        font.Elements.SetName("/BaseFont", "/Helvetica");
        font.Elements.SetName("/Encoding", "/WinAnsiEncoding");
        var fonts = new PdfDictionary(_document);
        // /Inter is merely the key that the /DA entries refer to. The font behind it is Helvetica,
        // one of the standard fonts of PDF, and so no font file is embedded for the fields.
        fonts.Elements["/Inter"] = font;
        var resources = new PdfDictionary(_document);
        resources.Elements["/Font"] = fonts;
        var form = new PdfDictionary(_document);
        form.Elements["/Fields"] = _fields;
        form.Elements["/DR"] = resources;
        // The default for fields without a /DA of their own. Those made by Text bring one.
        form.Elements.SetString("/DA", "/Inter 9 Tf 0 g");
        // The fields carry no appearance of their own, so this asks the program that opens the
        // form to build them.
        form.Elements.SetBoolean("/NeedAppearances", true);
        // Only an object that has been added to the document has a reference, which the next line
        // needs for the catalog.
        _document.Internals.AddObject(form);
        _document.Internals.Catalog.Elements["/AcroForm"] = form.Reference;
        // Closing the graphics completes the content of the page, so it comes before the document
        // is saved.
        _graphics.Dispose();
        _document.Save(path);
    }

    /// <summary>
    /// Makes one dictionary that is both the field of the form and its place on the page, which PDF
    /// allows when a field appears just once. Text and Field then add the type and the flags.
    /// </summary>
    private PdfDictionary AddWidget(string name, XRect area, Align align)
    {
        // The Print flag of an annotation. Without it, the field would show on the screen but be
        // missing on paper.
        const int Printed = 4;
        var widget = new PdfDictionary(_document);
        // Comes first because it gives the widget the reference that both arrays below store.
        _document.Internals.AddObject(widget);
        widget.Elements.SetName("/Type", "/Annot");
        widget.Elements.SetName("/Subtype", "/Widget");
        widget.Elements.SetString("/T", name);
        widget.Elements.SetInteger("/F", Printed);
        widget.Elements.SetInteger("/Q", (int)align);
        widget.Elements["/P"] = _page.Reference;
        var height = _page.Height.Point;
        // PDF measures from the bottom edge, the layout from the top, so the two are swapped. The
        // site on A4 reaches from 37 to 62 below the top, which becomes 780 to 805 above the
        // bottom.
        widget.Elements["/Rect"] = new PdfRectangle(new XPoint(area.Left, height - area.Bottom), new XPoint(area.Right, height - area.Top));
        // The first array makes the widget a field of the form, the second puts it on the page. It
        // has to be in both.
        _fields.Elements.Add(widget.Reference!);
        _page.Elements.GetArray("/Annots")!.Elements.Add(widget.Reference!);
        return widget;
    }
}

/// <summary>
/// Gives PDFsharp one font file for whatever it asks, so that the pages do not depend on the fonts
/// of the machine.
/// </summary>
internal sealed class InterOnly(string path) : IFontResolver
{
    public byte[] GetFont(string faceName) => File.ReadAllBytes(path);

    /// <summary>
    /// Family and style are ignored: bold or italic text would get the same face.
    /// </summary>
    public FontResolverInfo ResolveTypeface(string familyName, bool bold, bool italic) => new("Inter");
}

/// <summary>The pictures beside the values of a dive, one for each choice that a diver has. Those of the dive computers have a script of their own.</summary>
internal static class Pictures
{
    private const int Pixels = 128;
    /// <summary>
    /// The glyphs are drawn on a square of 24 by 24 units.
    /// </summary>
    private const float PixelsOfGlyph = 24;

    /// <summary>
    /// The keys are the values of the choices, letter for letter. A choice without an entry stops
    /// Write with a KeyNotFoundException, so a new one needs its glyph here. Entries are found by
    /// value alone, so a value that occurs in several lists has the same picture in each.
    /// </summary>
    private static readonly Dictionary<string, MaterialIconKind> Glyphs = new()
    {
        ["Sunny"] = MaterialIconKind.WeatherSunny,
        ["Cloudy"] = MaterialIconKind.WeatherCloudy,
        ["Foggy"] = MaterialIconKind.WeatherFog,
        ["Windy"] = MaterialIconKind.WeatherWindy,
        ["Rainy"] = MaterialIconKind.WeatherPouring,
        ["Night"] = MaterialIconKind.WeatherNight,

        ["Beach/Shore"] = MaterialIconKind.Beach,
        ["Pier"] = MaterialIconKind.Pier,
        ["Small boat"] = MaterialIconKind.SailBoat,
        ["Charter boat"] = MaterialIconKind.Ferry,
        ["Live-aboard"] = MaterialIconKind.Bed,
        ["Barge"] = MaterialIconKind.PierCrane,
        ["Landside"] = MaterialIconKind.PineTree,
        ["Hyperbaric Facility"] = MaterialIconKind.HospitalBuilding,

        ["Ocean/Sea"] = MaterialIconKind.Waves,
        ["Lake/Quarry"] = MaterialIconKind.Terrain,
        ["River/Spring"] = MaterialIconKind.Waterfall,
        ["Cave/Cavern"] = MaterialIconKind.Tunnel,
        ["Pool"] = MaterialIconKind.Pool,
        ["Chamber"] = MaterialIconKind.StorageTankOutline,
        ["Under Ice"] = MaterialIconKind.SnowflakeVariant,

        ["Waves"] = MaterialIconKind.Surfing,
        ["Surge"] = MaterialIconKind.ArrowLeftRight,
        ["Current"] = MaterialIconKind.WavesArrowRight,

        ["Dive Skin"] = MaterialIconKind.TshirtCrewOutline,
        ["Wet Suit"] = MaterialIconKind.Water,
        ["Semi-Dry suit"] = MaterialIconKind.WaterMinus,
        ["Dry Suit"] = MaterialIconKind.WaterOff,
        ["Hot water suit"] = MaterialIconKind.WaterThermometer,

        ["Single Tank"] = MaterialIconKind.DivingScubaTank,
        ["Doubles"] = MaterialIconKind.DivingScubaTankMultiple,
        ["Sidemount"] = MaterialIconKind.HumanHandsdown,
        ["Rebreather"] = MaterialIconKind.Autorenew,
        ["Free"] = MaterialIconKind.DivingSnorkel,
        ["Surface Supplied"] = MaterialIconKind.DivingHelmet,
        ["Experimental"] = MaterialIconKind.FlaskOutline,

        ["Very Hot"] = MaterialIconKind.Fire,
        ["Hot"] = MaterialIconKind.ThermometerChevronUp,
        ["Warm/Neutral"] = MaterialIconKind.Thermometer,
        ["Cool"] = MaterialIconKind.ThermometerChevronDown,
        ["Cold"] = MaterialIconKind.SnowflakeThermometer,
        ["Very Cold"] = MaterialIconKind.Snowflake,

        ["Resting"] = MaterialIconKind.SeatReclineExtra,
        ["Light"] = MaterialIconKind.Walk,
        ["Moderate"] = MaterialIconKind.Run,
        ["Severe"] = MaterialIconKind.RunFast,
        ["Exhausting"] = MaterialIconKind.WeightLifter,

        ["Equalization"] = MaterialIconKind.EarHearing,
        ["Out of air"] = MaterialIconKind.GaugeEmpty,
        ["Buoyancy"] = MaterialIconKind.SwapVertical,
        ["Shared air"] = MaterialIconKind.AccountMultiple,
        ["Rapid ascent"] = MaterialIconKind.ChevronTripleUp,
        ["Sea sickness"] = MaterialIconKind.EmoticonSickOutline,

        ["Face mask"] = MaterialIconKind.DivingScubaMask,
        ["Fins"] = MaterialIconKind.DivingFlippers,
        ["Weight belt"] = MaterialIconKind.Weight,
        ["BC"] = MaterialIconKind.Lifebuoy,
        ["Thermal protection"] = MaterialIconKind.ThermometerAlert,
        ["Dive computer"] = MaterialIconKind.Watch,
        ["Depth gauge"] = MaterialIconKind.ArrowCollapseDown,
        ["Pressure gauge"] = MaterialIconKind.Gauge,
        ["Breathing apparatus"] = MaterialIconKind.Lungs,
        ["Deco reel"] = MaterialIconKind.CircleDouble,

        ["Commercial aircraft"] = MaterialIconKind.Airplane,
        ["Unpressurized aircraft"] = MaterialIconKind.AirplaneTakeoff,
        ["MedEvac aircraft"] = MaterialIconKind.AirplanePlus,
        ["Ground transportation"] = MaterialIconKind.Car,
        ["Helicopter"] = MaterialIconKind.Helicopter,

        ["None"] = MaterialIconKind.CheckCircleOutline,
        ["No"] = MaterialIconKind.CheckCircleOutline,
        ["Yes"] = MaterialIconKind.AlertOutline,
        ["Other"] = MaterialIconKind.DotsHorizontal,
    };

    /// <summary>
    /// The lists whose values get a picture. A list that is missing here gets no files, even if
    /// Glyphs knows its values.
    /// </summary>
    private static readonly DetailChoices[] Choices =
    [
        DiveDetailsDropdownValueFactory.Weather, DiveDetailsDropdownValueFactory.Platform, DiveDetailsDropdownValueFactory.Environment, DiveDetailsDropdownValueFactory.Conditions,
        DiveDetailsDropdownValueFactory.Dress, DiveDetailsDropdownValueFactory.Apparatus, DiveDetailsDropdownValueFactory.ThermalComfort, DiveDetailsDropdownValueFactory.Workload,
        DiveDetailsDropdownValueFactory.Problems, DiveDetailsDropdownValueFactory.Malfunctions, DiveDetailsDropdownValueFactory.ExposureToAltitude, DiveDetailsDropdownValueFactory.Symptoms,
    ];

    public static void Write(string folder)
    {
        // The empty value has no glyph and would give a file without a name. Distinct keeps a
        // value that several lists share from being drawn twice.
        foreach (var value in Choices.SelectMany(choices => choices.Keys).Where(value => value.Length > 0).Distinct())
        {
            using var path = SKPath.ParseSvgPathData(MaterialIconDataProvider.GetData(Glyphs[value]));
            using var bitmap = new SKBitmap(Pixels, Pixels);
            using var canvas = new SKCanvas(bitmap);
            using var ink = new SKPaint { IsAntialias = true, Color = SKColors.Black };
            // Scales by 128 / 24, about 5.33, so that the glyph fills the bitmap. It has to come
            // before the path is drawn.
            canvas.Scale(Pixels / PixelsOfGlyph);
            canvas.DrawPath(path, ink);
            using var png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
            // A folder would begin behind a slash.
            File.WriteAllBytes(Path.Combine(folder, value.Replace("/", "") + ".png"), png.ToArray());
        }
    }
}
