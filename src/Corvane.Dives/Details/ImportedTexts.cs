namespace Corvane.Dives;

/// <summary>In what an import merges otherwise than installations among each other.</summary>
/// <param name="Staying">The copy whose texts stay where the edit times are the same.</param>
/// <param name="Told">The copy whose texts count as never edited, since a log or another program's file tells them.</param>
public sealed record ImportedTexts(DiveLogDetails Staying, DiveLogDetails? Told = null);
