namespace Corvane.LogBook.Printing;

/// <summary>One shape of a font, at its distance from the beginning of the sign on the line.</summary>
internal readonly record struct PaperGlyph(ushort Id, float X, float Y);
