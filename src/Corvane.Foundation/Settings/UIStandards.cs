namespace Corvane.Foundation;

/// <summary>The colours of display texts, written as tags that the screens turn into coloured runs.</summary>
public static class UIStandards
{
    /// <summary>Six hexadecimal digits each, red first.</summary>
    public static class ColourStrings
    {
        public const string VALUE = "E8E8E8";
        public const string UNITS = "00FFFF";
        public const string TITLE = "BBBBBB";
        public const string TITLE_ON_WHITE = "323232";
        public const string ERROR = "FF0000";
        public const string LINK = "0000EE";
        public const string BUTTON = "4FB5FE";
    }

    public static string ApplyColour(string colour, string text) => $"<color=#{colour}>{text}</color>";

    public static string ApplyValueColour(string text) => ApplyColour(ColourStrings.VALUE, text);

    public static string ApplyUnitsColour(string text) => ApplyColour(ColourStrings.UNITS, text);

    public static string ApplyTitleColour(string text) => ApplyColour(ColourStrings.TITLE, text);

    public static string ApplyTitleOnWhiteColour(string text) => ApplyColour(ColourStrings.TITLE_ON_WHITE, text);

    public static string ApplyErrorColour(string text) => ApplyColour(ColourStrings.ERROR, text);
}
