using System.Collections.Concurrent;
using System.Text;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>The font of a printed text, and the others that help out with letters that it lacks.</summary>
internal sealed class PaperFont
{
    private static readonly ConcurrentDictionary<string, PaperFont> ByName = [];
    private static readonly ConcurrentDictionary<string, PaperTypeface?> Installed = [];
    private static readonly ConcurrentDictionary<string, PaperTypeface> OfTheScreen = [];
    private static readonly ConcurrentDictionary<int, PaperTypeface?> Helpers = [];

    // Fonts with these tables have pictures for letters, which a PDF can't write, or only in part.
    private static readonly uint[] PictureTables = [0x434F4C52 /* "COLR" */, 0x43424454 /* "CBDT" */, 0x73626978 /* "sbix" */, 0x53564720 /* "SVG " */];

    private PaperFont(PaperTypeface main) => Main = main;

    public PaperTypeface Main { get; }

    /// <summary>The font of an unknown name is the one that ships with the program.</summary>
    public static PaperFont Get(string familyName) => ByName.GetOrAdd(familyName, name =>
    {
        FontPickerData.InitFontResolver();
        var fonts = FontPickerData.FontResolver;
        return new(fonts.GetFamily(name) is { } family && GetInstalled(family) is { CanBeWritten: true } font ? font : GetInstalled(fonts.InstalledFonts[0])!);
    });

    /// <summary>The typeface for a letter. A stretch of foreign letters stays in one as far as it goes.</summary>
    /// <param name="before">The typeface of the letter before.</param>
    /// <returns>None when no font of this computer has the letter.</returns>
    public PaperTypeface? Find(Rune letter, PaperTypeface before)
        => Main.Has(letter) ? Main : before.Has(letter) ? before : Helpers.GetOrAdd(letter.Value, static code => FindHelper(new(code)));

    private static PaperTypeface? FindHelper(Rune letter)
    {
        // The font that the screen uses suits the letter best, but the PDF library can write only in installed TrueType fonts.
        var screen = SKFontManager.Default.MatchCharacter(letter.Value);
        var fonts = FontPickerData.FontResolver;
        var families = fonts.InstalledFonts.AsEnumerable();
        if (screen is not null && fonts.GetFamily(screen.FamilyName) is { } same) families = families.Prepend(same);
        foreach (var family in families)
            if (GetInstalled(family) is { } typeface && typeface.Has(letter) && typeface.CanBeWritten) return typeface;
        return screen is null ? null : OfTheScreen.GetOrAdd(screen.FamilyName, static (_, typeface) => new(typeface, family: null), screen);
    }

    private static PaperTypeface? GetInstalled(FontFamilyRecord family) => Installed.GetOrAdd(family.Name, static (name, files) =>
    {
        var typeface = SKTypeface.FromFile(files.GetFile(FontStyle.Regular));
        return typeface is null || PictureTables.Any(table => typeface.GetTableSize(table) > 0) ? null : new(typeface, name);
    }, family);
}
