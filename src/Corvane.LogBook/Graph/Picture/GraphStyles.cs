/*
 * Builds the Screen, Card and Page styles, and the series for the last two, from two imported
 * stores, once, when the class is first used. Style reads a ShippedStyle by name, parses its
 * colour texts and fills the GraphStyleModel that all callers then share.
 */
using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>The styles that ship with the program, and the series that graphs without a menu show.</summary>
internal static class GraphStyles
{
    /// <summary>
    /// Static initialisers run in the order they are written, so both stores must stay above the
    /// properties; below them, Style would find Styles still null.
    /// </summary>
    private static readonly DataObjectStore Styles = new DataObjectStore().Import("GraphStyles");
    private static readonly DataObjectStore EnabledSeries = new DataObjectStore().Import("GraphEnabledSeries");

    /// <summary>
    /// The property's name is also the key in the store, so renaming it changes which entry is
    /// read.
    /// </summary>
    public static GraphStyleModel Screen { get; } = Style(nameof(Screen));

    public static GraphStyleModel Card { get; } = Style(nameof(Card));

    public static GraphStyleModel Page { get; } = Style(nameof(Page));

    public static GraphSeriesType CardSeries { get; } = EnabledSeries.Get<GraphSeriesType>(nameof(Card));

    public static GraphSeriesType PageSeries { get; } = EnabledSeries.Get<GraphSeriesType>(nameof(Page));

    private static GraphStyleModel Style(string name)
    {
        // This runs during the type's initialisation, so one missing style makes every use of the
        // class fail with a TypeInitializationException.
        var shipped = Styles.Get<ShippedStyle>(name) ?? throw new InvalidOperationException($"There is no graph style {name}.");
        return new()
        {
            HasSeriesMenu = shipped.HasSeriesMenu,
            SeriesColourMap = GraphSeriesColours.Load(shipped.SeriesColours),
            TextColour = OxyColor.Parse(shipped.TextColour),
            BackgroundPlotColor = OxyColor.Parse(shipped.BackgroundColour),
            IsSmall = shipped.IsSmall,
            DefaultFontSize = shipped.FontSize,
            TimeIntervalLength = shipped.TimeIntervalLength,
            PlotMargins = new(shipped.Margins.Left, shipped.Margins.Top, shipped.Margins.Right, shipped.Margins.Bottom),
        };
    }

    private sealed record ShippedStyle(
        bool HasSeriesMenu, string SeriesColours, string TextColour, string BackgroundColour, bool IsSmall, double FontSize, int TimeIntervalLength,
        ShippedMargins Margins);

    private sealed record ShippedMargins(double Left, double Top, double Right, double Bottom);
}
