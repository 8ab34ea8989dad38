using System.Text;
using Corvane.LogBook.Printing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Printing;

public sealed class FontTests : IDisposable
{
    private static readonly byte[] Inter = File.ReadAllBytes(Path.Combine(FileUtil.ShippedFolder, "Inter-Regular.ttf"));

    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();

    public void Dispose()
    {
        _folder.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void Fonts_are_found_in_folders_below_by_their_ending()
    {
        foreach (var name in new[] { "a.ttf", "b.TTF", "c.Ttf", "d.otf" }) Install(Path.Combine("below", name), "Inter");
        Assert.Equal(["a.ttf", "b.TTF"], FontFolders.GetFontFilePathsFromFontDir(_folder.Path).Select(Path.GetFileName));
        Assert.Empty(FontFolders.GetFontFilePathsFromFontDir(_folder.File("missing")));
    }

    [Fact]
    public void Each_font_has_its_own_file_and_an_unknown_one_is_the_first()
    {
        File.WriteAllText(_folder.File("broken.ttf"), "no font");
        var fonts = new CVModifiedFontResolver(
            [_folder.File("broken.ttf"), Install("myreefs.ttf", "Hydra"), Install("reefs.ttf", "Inter"), Install(Path.Combine("other", "reefs.ttf"), "Coral")]);

        Assert.Equal(["Hydra", "Inter", "Coral"], fonts.InstalledFonts.Select(family => family.Name));
        Assert.Equal("Hydra", Resolve("Wingdings"));
        foreach (var family in new[] { "Hydra", "INTER", "coral" }) Assert.Equal(family, Resolve(family), ignoreCase: true);
        Assert.StartsWith("No Font File Found - gone.ttf", Assert.Throws<FileNotFoundException>(() => fonts.GetFont("gone.ttf")).Message);

        // The name of the font whose bytes the PDF library gets.
        string Resolve(string family)
        {
            File.WriteAllBytes(_folder.File("resolved.ttf"), fonts.GetFont(fonts.ResolveTypeface(family, isBold: true, isItalic: false)!.FaceName));
            return FontFileInfo.Load(_folder.File("resolved.ttf"))!.FamilyName;
        }
    }

    [Fact]
    public void Without_any_font_nothing_is_resolved()
    {
        Assert.Throws<FileNotFoundException>(() => new CVModifiedFontResolver([]).ResolveTypeface("Inter", isBold: false, isItalic: false));
        Assert.Null(new CVModifiedFontResolver([Install("inter.ttf", "Inter")]) { NullIfFontNotFound = true }.ResolveTypeface("Arial", isBold: false, isItalic: false));
    }

    [Fact]
    public void The_style_of_a_family_is_found_and_a_missing_one_is_regular()
    {
        var family = new FontFamilyRecord("Reef", new Dictionary<FontStyle, string> { [FontStyle.Bold] = "bold", [FontStyle.Regular] = "regular" });
        Assert.Equal(["regular", "bold", "regular", "regular"], new[] { FontStyle.Regular, FontStyle.Bold, FontStyle.Italic, FontStyle.BoldItalic }.Select(family.GetFile));
    }

    [Fact]
    public void The_picked_font_is_remembered_for_as_long_as_it_is_installed()
    {
        _settings.Restart(_folder.Path);
        var offered = FontPickerData.InitalizeFonts();
        Assert.Equal("Inter", offered[0]);
        var standard = FontPickerData.GetPdfPickedFont();
        Assert.Contains(standard, offered);

        FontPickerData.SetPdfPickedFont(offered[^1]);
        _settings.Restart(_folder.Path);
        Assert.Equal(offered[^1], FontPickerData.GetPdfPickedFont());
        FontPickerData.SetPdfPickedFont("Gone with the old computer");
        Assert.Equal(standard, FontPickerData.GetPdfPickedFont());
    }

    /// <summary>The shipped font under another name of five letters.</summary>
    private string Install(string file, string name)
    {
        var font = (byte[])Inter.Clone();
        foreach (var encoding in new[] { Encoding.ASCII, Encoding.BigEndianUnicode })
        {
            var (from, to) = (encoding.GetBytes("Inter"), encoding.GetBytes(name));
            for (int start = 0, next; (next = font.AsSpan(start).IndexOf(from)) >= 0; start += next + to.Length) to.CopyTo(font, start + next);
        }

        var path = _folder.File(file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, font);
        return path;
    }
}
