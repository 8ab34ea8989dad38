using System.Globalization;
using OxyPlot;
using OxyPlot.Series;
using static Corvane.Foundation.UIStandards;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>Asks the series and annotations of a graph what they say about a moment.</summary>
internal static class DiveGraphHitPointDataAssembler
{
    public const string Highlighted = "FDFDFD";

    // How far the pointer may be from an annotation to read it, in the units of the screen.
    private const double ReachOfAnnotation = 10;

    // Seconds at either end of a series in which the panel leaves it out.
    private const double Edge = 1;

    private static readonly GraphSeriesType[] First = [Time, Depth, Deco, NDL];

    private static readonly List<GraphSeriesType> Order =
        [.. First, .. GraphSeriesDictionaries.GraphKeys.Keys.Except(First).OrderBy(GraphSeriesCategoryResolver.StandardAnnotationSeries.Contains)];

    /// <summary>What there is to read at a moment, in the order of the info panel.</summary>
    /// <param name="hit">A moment of one of the dives.</param>
    /// <param name="hoveredItemsOnly">Leaves out all series but the one under the pointer.</param>
    public static List<InfoPanelDataObject> GetDataForHitResult(TrackerHitResult hit, bool hoveredItemsOnly)
    {
        var data = new List<InfoPanelDataObject>();
        var time = hit.DataPoint.X;
        foreach (var series in hit.PlotModel.Series.OfType<DataPointSeries>())
        {
            var points = series is DecoMessageAreaSeries { TrackerDataPoints: var samples } ? samples : series.Points;
            if (points.Count == 0 || time - Edge < points[0].X || time + Edge > points[^1].X) continue;
            if (series.Tag is Depth && data.All(other => other.SeriesType != Time)) data.Add(DescribeTime(series, time - points[0].X));
            var isHovered = IsHoveredOver(series);
            // What is drawn as a line is read on the line, all else in the nearest sample.
            var value = series is LineSeries and not DecoMessageAreaSeries ? points.PlaceAt(time).Point.Y : points[points.NearestTo(time)].Y;
            if (series.IsVisible && (isHovered || !hoveredItemsOnly)) data.Add(Describe(series, value, hit.Position) with { IsHoveredOver = isHovered });
        }

        data.AddRange(hit.PlotModel.Annotations.OfType<MomentAnnotation>()
            .Where(moment => moment.XAxis is { } time && Math.Abs(time.Transform(moment.X) - hit.Position.X) < ReachOfAnnotation)
            .Select(DescribeAnnotation));
        return [.. data.OrderBy(entry => Order.IndexOf(entry.SeriesType))];
    }

    public static bool IsHoveredOver(Series series) => series switch
    {
        LineSeries line => LineStrength.IsHovered(line),
        LinearColourBarSeries bars => bars.GetIntensity > 0,
        _ => false,
    };

    /// <summary>False for a profile whose unit the log doesn't tell.</summary>
    public static bool HasUnit(XYAxisSeries series) => series.YAxisKey != PlotGraphConstants.YAxisKeyDepthWithoutUnit;

    /// <summary>The number in the diver's culture with the unit of the series.</summary>
    public static string WithUnit(double value, XYAxisSeries series)
        => $"{Round(value, GraphSeriesDictionaries.GetDecimals((GraphSeriesType)series.Tag)).ToString(CultureInfo.CurrentCulture)} {ApplyUnitsColour(series.YAxis.Unit ?? "")}";

    /// <summary>Never gives "-0", as adding 0 takes the sign away.</summary>
    public static double Round(double value, int digits) => Math.Round(value, digits) + 0d;

    private static InfoPanelDataObject DescribeTime(Series series, double time)
    {
        var seconds = Math.Round(time);
        var (hours, minutes) = (Math.Floor(seconds / 3600), Math.Floor(seconds % 3600 / 60));
        var text = Part(seconds - 60 * minutes - 3600 * hours, "dive_computer/seconds_abbreviation");
        if (hours > 0 || minutes > 0) text = $"{Part(minutes, "dive_computer/minutes_abbreviation")} {text}";
        if (hours > 0) text = $"{Part(hours, "dive_computer/hours_abbreviation")} {text}";
        return new(series, Time, ApplyColour(Highlighted, LocalizeHelper.Get("common/time")), text);

        static string Part(double number, string unit) => number.ToString("00", CultureInfo.CurrentCulture) + ApplyUnitsColour(LocalizeHelper.Get(unit));
    }

    private static InfoPanelDataObject Describe(DataPointSeries series, double value, ScreenPoint position) => series switch
    {
        DecoMessageAreaSeries deco => DescribeDeco(deco, value, position),
        _ when !HasUnit(series) => new(series, (GraphSeriesType)series.Tag, series.Title, "--"),
        AiLineSeries line when line.GetNearestStringToX(position) is { Length: > 0 } message => new(series, (GraphSeriesType)series.Tag, series.Title, message),
        _ => new(series, (GraphSeriesType)series.Tag, series.Title, WithUnit(value, series)),
    };

    /// <summary>The next stop with its minutes; below it the time to the surface, now and after five more minutes.</summary>
    private static InfoPanelDataObject DescribeDeco(DecoMessageAreaSeries deco, double stop, ScreenPoint position)
    {
        var minutes = " " + ApplyUnitsColour(LocalizeHelper.Get("dive_computer/minutes_abbreviation"));
        var value = stop > 0
            ? $"{stop.ToString("0.0", CultureInfo.CurrentCulture)} {ApplyUnitsColour(deco.YAxis.Unit)}{deco.GetNearestStringToX(deco.DecoMessagePoints, position, minutes)}"
            : LocalizeHelper.Get("common/none");
        var toSurface = deco.GetNearestStringToX(deco.TtsMessagePoints, position, minutes);
        var later = deco.GetNearestStringToX(deco.TtsAtPlusFiveMessagePoints, position, minutes);
        if (later.Length > 0) later = $"  {ApplyTitleColour(DecoMessageAreaSeries.TtsAtPlusFiveTitle)}{later}";
        return new(deco, Deco, deco.Title, value)
        {
            Details = toSurface.Length > 0 ? new(LocalizeHelper.Get("dive_details/tts"), toSurface + later) : null,
        };
    }

    private static InfoPanelDataObject DescribeAnnotation(MomentAnnotation moment)
    {
        var icon = ApplyColour($"{moment.Color.R:X2}{moment.Color.G:X2}{moment.Color.B:X2}", "| ");
        return new(moment, (GraphSeriesType)moment.Tag, icon + moment.YAxis?.Title, moment.Text!) { IsHoveredOver = true };
    }
}
