namespace Corvane.LogBook.Printing;

/// <summary>What a font makes of letters that it joins, or puts above one another. Measures are fractions of the font's size.</summary>
/// <param name="Letters">As they were typed.</param>
internal sealed record PaperSign(string Letters, IReadOnlyList<PaperGlyph> Glyphs, float Width);
