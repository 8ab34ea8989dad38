namespace Corvane.LogBook.Printing;

/// <summary>An installed family of fonts, with the file of each of its styles.</summary>
internal sealed record FontFamilyRecord(string Name, IReadOnlyDictionary<FontStyle, string> Files)
{
    /// <summary>The file of this style; the regular one, or whichever there is, stands in for one that is missing.</summary>
    public string GetFile(FontStyle style)
        => Files.TryGetValue(style, out var path) || Files.TryGetValue(FontStyle.Regular, out path) ? path : Files.Values.First();
}
