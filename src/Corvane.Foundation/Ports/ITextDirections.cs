namespace Corvane.Foundation;

/// <summary>Tells where a text runs from right to left, as the window shows it.</summary>
public interface ITextDirections
{
    /// <summary>A level for each char of the text. Odd levels run from right to left, and each lies within the one below.</summary>
    int[] GetLevels(string text);
}

public sealed class LeftToRight : ITextDirections
{
    public int[] GetLevels(string text) => new int[text.Length];
}
