/*
 * Holds fixed colours, all but white parsed from hex texts when the class is initialised, so one
 * malformed text would make the whole class fail on first use.
 */
using Avalonia.Media;

namespace Corvane.App.Theme;

/// <summary>The colours of the screens. <c>Colours.axaml</c> makes the brushes of them that layouts use.</summary>
public static class CorvaneColorPallete
{
    public static Color WindowBackgroundColor { get; } = Color.Parse("#202020");
    public static Color HeaderBackgroundColor { get; } = Color.Parse("#2B2A2B");
    public static Color DarkPanelBackgroundColor { get; } = Color.Parse("#323232");
    public static Color ButtonBackgroundColor { get; } = Color.Parse("#3A3A3A");
    public static Color ButtonHoverColor { get; } = Color.Parse("#525252");

    public static Color CorvaneBlue { get; } = Color.Parse("#4FB5FF");
    public static Color TolerableCorvaneBlue { get; } = Color.Parse("#1F5C85");

    public static Color DefaultColor { get; } = Colors.White;
    public static Color DefaultColorHover { get; } = Color.Parse("#B2B2B2");
    /// <summary>
    /// With eight digits the alpha comes first: CC is 204 of 255, so this grey is 80 % opaque.
    /// </summary>
    public static Color DisabledColor { get; } = Color.Parse("#CC999999");
    public static Color UnitColor { get; } = Color.Parse("#00FFFF");
}
