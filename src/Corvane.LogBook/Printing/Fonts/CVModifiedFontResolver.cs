using PdfSharp.Fonts;

namespace Corvane.LogBook.Printing;

/// <summary>The fonts of this computer and the one that ships with the program, as the PDF library asks for them.</summary>
internal sealed class CVModifiedFontResolver : IFontResolver
{
    private readonly Dictionary<string, FontFamilyRecord> _byName = [];
    private readonly Dictionary<string, string> _pathByFace = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, string> _faceByPath = [];

    /// <param name="fontFiles">Those that cannot be read are left out. Texts in unknown fonts get the first.</param>
    public CVModifiedFontResolver(IEnumerable<string> fontFiles)
    {
        foreach (var family in fontFiles.AsParallel().AsOrdered().Select(Load).OfType<FontFileInfo>().GroupBy(font => font.FamilyName).ToArray())
        {
            var record = DeserializeFontFamily(family.Key, [.. family]);
            if (!_byName.TryAdd(family.Key.ToLowerInvariant(), record)) continue;
            InstalledFonts.Add(record);
            foreach (var path in record.Files.Values) NameFace(path);
        }
    }

    /// <summary>In the order in which they were found.</summary>
    public List<FontFamilyRecord> InstalledFonts { get; } = [];

    /// <summary>Whether a family that is not installed gives no font, instead of the first one installed.</summary>
    public bool NullIfFontNotFound { get; init; }

    public FontFamilyRecord? GetFamily(string name) => _byName.GetValueOrDefault(name.ToLowerInvariant());

    public FontResolverInfo? ResolveTypeface(string familyName, bool isBold, bool isItalic)
    {
        if (InstalledFonts.Count == 0) throw new FileNotFoundException("No Fonts installed on this device!");
        var family = GetFamily(familyName);
        if (family is null && NullIfFontNotFound) return null;
        var path = (family ?? InstalledFonts[0]).GetFile((isBold ? FontStyle.Bold : 0) | (isItalic ? FontStyle.Italic : 0));
        return new(_faceByPath[path]);
    }

    public byte[] GetFont(string faceName)
    {
        var path = _pathByFace.GetValueOrDefault(faceName, "");
        try
        {
            return PatientFile.ReadBytes(path).Value;
        }
        catch (Exception ex)
        {
            throw new FileNotFoundException($"No Font File Found - {faceName} - {path}", ex);
        }
    }

    private static FontFileInfo? Load(string path)
    {
        try
        {
            return FontFileInfo.Load(path);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The font {path} is left out: {ex}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }

    /// <summary>The only file of a family counts as its regular style, whatever style the file names.</summary>
    private static FontFamilyRecord DeserializeFontFamily(string name, FontFileInfo[] fonts) => new(
        name,
        fonts is [var only]
            ? new Dictionary<FontStyle, string> { [FontStyle.Regular] = only.Path }
            : fonts.GroupBy(font => font.Style).ToDictionary(style => style.Key, style => style.MinBy(font => font.PlainFirst)!.Path));

    /// <summary>A face has the name of its file; of two files with one name, the second has its whole path.</summary>
    private void NameFace(string path)
    {
        var face = Path.GetFileName(path);
        if (!_pathByFace.TryAdd(face, path)) _pathByFace[face = path] = path;
        _faceByPath[path] = face;
    }
}
