/*
 * Reads panel layouts from files through PanelLayoutFile and compares the resulting tree, which
 * Describe turns into one line of text. A PanelArrangement is either a split with parts or a set
 * of tabs with one in front. The tests cover files that need mending, files that must be refused,
 * the shipped presets on a round trip through a file, and the two older splitter settings. What is
 * read is measured against the names in Panels.
 */
using System.Diagnostics;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class PanelArrangementTests : IDisposable
{
    /// <summary>
    /// A name outside this list is dropped, a repeated one counts once and a missing one is added.
    /// So "map" | "dives, dives" | "details, dives" becomes "(50 dives* | 50 details*, profile)":
    /// the part with only "map" vanishes, the other two share the room, and profile joins the last.
    /// </summary>
    private static readonly string[] Panels = ["profile", "dives", "details"];

    private readonly TemporaryFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    /// <summary>Shares in per cent, side by side "a | b", one above the other "a / b", tabs "a, b" with a mark at the one that is seen.</summary>
    [Theory]
    [InlineData("""{ "Tabs": ["profile", "dives", "details"], "InFront": "dives" }""", "profile, dives*, details")]
    [InlineData("""{ "Split": "SideBySide", "Parts": [{ "Share": 0.3, "Tabs": ["dives"] }, { "Share": 0.7, "Tabs": ["details", "profile"] }] }""", "(30 dives* | 70 details*, profile)")]
    // A panel of a later version, one named twice, one that is missing
    [InlineData("""{ "Split": "SideBySide", "Parts": [{ "Tabs": ["map"] }, { "Tabs": ["dives", "dives"], "InFront": "map" }, { "Tabs": ["details", "dives"] }] }""", "(50 dives* | 50 details*, profile)")]
    [InlineData("""{ "Split": "OneAboveTheOther", "Parts": [null, { "Tabs": ["profile"] }, { "Split": "SideBySide", "Parts": [] }] }""", "profile*, dives, details")]
    // Shares that make no sense, and more than there is room for
    [InlineData("""{ "Split": "SideBySide", "Parts": [{ "Share": -1, "Tabs": ["profile"] }, { "Share": "NaN", "Tabs": ["dives"] }, { "Share": 1e9, "Tabs": ["details"] }] }""", "(33 profile* | 33 dives* | 33 details*)")]
    [InlineData("""{ "Split": "SideBySide", "Parts": [{ "Share": 1, "Tabs": ["profile"] }, { "Share": 1, "Split": "SideBySide", "Parts": [{ "Share": 0.5, "Tabs": ["dives"] }, { "Share": 0.5, "Tabs": ["details"] }] }] }""", "(50 profile* | 25 dives* | 25 details*)")]
    public void Every_panel_stands_in_one_place(string file, string arrangement) => Assert.Equal(arrangement, Describe(Read(file)));

    /// <summary>
    /// Whatever is wrong, be it no content, JSON of another shape, or no known panel, must surface
    /// as InvalidDataException, so that a caller has one exception to expect.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("null")]
    [InlineData("[]")]
    [InlineData("\0\u0001binary")]
    [InlineData("""{ "Log": {}, "Samples": [] }""")]
    [InlineData("""{ "Tabs": ["map"] }""")]
    [InlineData("""{ "Tabs": "profile" }""")]
    public void Another_file_is_no_layout(string file) => Assert.Throws<InvalidDataException>(() => Read(file));

    [Fact]
    public void A_file_without_end_is_not_read_and_no_depth_breaks_the_reader()
    {
        // The layout in front is sound and spaces are allowed after JSON, so only the length can
        // be the reason for the refusal.
        Assert.Throws<InvalidDataException>(() => Read("""{ "Tabs": ["profile"] }""" + new string(' ', 1_000_000)));
        // This text has just 60,000 characters but nests 5000 levels deep. A reader that recursed
        // without a limit would overflow the stack, which no catch can stop in .NET and which
        // would end the whole test run.
        Assert.Throws<InvalidDataException>(() => Read(string.Concat(Enumerable.Repeat("""{ "Parts": [""", 5000))));
    }

    [Theory]
    [InlineData("CorvaneDesktop", "(50 profile* / 50 (58 dives* | 42 details*))")]
    [InlineData("CorvaneCloud", "(42 dives* | 58 (50 profile* / 50 details*))")]
    [InlineData("Ardo", "(55 (60 profile* | 40 details*) / 45 dives*)")]
    [InlineData("FullScreen", "profile*, dives, details")]
    public void What_ships_comes_back_the_same_from_a_file(string preset, string arrangement)
    {
        var path = _folder.File("mine.layout");
        // The preset is read, written and read again, so the expected text holds both for what
        // ships and for what Write keeps. Shares count within their own split: in CorvaneDesktop,
        // 58 and 42 divide the lower half.
        PanelLayoutFile.Write(path, PanelLayoutFile.Read(PanelLayoutFile.PathOfPreset(preset), Panels));
        Assert.Equal(arrangement, Describe(PanelLayoutFile.Read(path, Panels)));
    }

    [Fact]
    public void The_first_arrangement_takes_over_the_splitters_of_earlier_versions()
    {
        using var settings = new FreshSettings();
        Preferences.SetFloat("ProfileShareOfScreen", 0.7f);
        Preferences.SetFloat("TableShareOfScreen", 0.3f);
        // The profile gets 0.7 of the height and the row below it the remaining 0.3; within that
        // row the table gets 0.3 and the details 0.7. Describe rounds to whole per cents, which
        // hides the inexact floats.
        Assert.Equal("(70 profile* / 30 (30 dives* | 70 details*))", Describe(PanelLayoutFile.ReadFirst(Panels)));
    }

    /// <summary>Nobody writes into the pipe, so a reader would wait for ever, and with it the window.</summary>
    [Fact]
    public async Task A_pipe_is_no_layout()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Pipes are no files on Windows.");
        var pipe = _folder.File("pipe.layout");
        // The pipe must exist before the next step, as FileMode.Open creates nothing.
        await Process.Start("mkfifo", [pipe]).WaitForExitAsync(TestContext.Current.CancellationToken);
        // Its end is that of any reader.
        using var writer = new FileStream(pipe, FileMode.Open, FileAccess.ReadWrite);

        // A blocked read can't be cancelled, so it runs on another thread and the wait has a
        // limit. A reader that hangs ends in a TimeoutException, which fails the assertion, and
        // disposing the writer then gives the stuck reader its end of file.
        await Assert.ThrowsAsync<InvalidDataException>(() => Task.Run(() => PanelLayoutFile.Read(pipe, Panels)).WaitAsync(Patience.Longest));
    }

    /// <summary>
    /// Calls itself for each part of a split. Two equal shares whose second part is again split in
    /// halves side by side arrive here as one flat row, "(50 profile* | 25 dives* | 25 details*)",
    /// because the reader has already merged the inner split into the outer one.
    /// </summary>
    private static string Describe(PanelArrangement part) => part.Parts is null
        ? string.Join(", ", part.Tabs!.Select(tab => tab == part.InFront ? tab + "*" : tab))
        : $"({string.Join(part.Split == PanelSplit.SideBySide ? " | " : " / ", part.Parts.Select(inner => FormattableString.Invariant($"{inner.Share * 100:0} {Describe(inner)}")))})";

    private PanelArrangement Read(string content)
    {
        var path = _folder.File("some.layout");
        File.WriteAllText(path, content);
        return PanelLayoutFile.Read(path, Panels);
    }
}
