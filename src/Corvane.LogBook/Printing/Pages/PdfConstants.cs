namespace Corvane.LogBook.Printing;

internal static class PdfConstants
{
    /// <summary>For a field that leaves the size to the program.</summary>
    public const int DEFAULT_FONT_SIZE = 10;

    /// <summary>No page has larger letters. A field that asks for them would take for ever to be filled.</summary>
    public const int LargestFontSize = 500;

    public const string DEFAULT_FONT_NAME = "Arial Unicode";

    /// <summary>A text is made no smaller once it has this size.</summary>
    public const int MIN_FONT_SIZE = 3;

    /// <summary>For a graph that is drawn as a bitmap, when its field leaves the font size to the program.</summary>
    public const int MAX_FONT_SIZE = 30;
}
