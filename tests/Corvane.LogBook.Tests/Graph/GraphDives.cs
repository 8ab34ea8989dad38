/*
 * Builds small dives in memory and takes them to a drawn graph: Convert turns dives into graph
 * data, Plot turns that data into a plot model with milestones, and Draw lays the model out and
 * notes its shapes. DataOf stops earlier and returns the data of a single series. DrawnShapes
 * takes the place of a screen, so that lines, rectangles and texts can be compared without a
 * window. Draw has to run before data values are turned into screen positions, because the axes
 * get their scale there.
 */
using Corvane.Dives;
using Corvane.LogBook.Graph;
using OxyPlot;

namespace Corvane.LogBook.Tests.Graph;

/// <summary>Small dives for the graph, and the way from dives to a plot.</summary>
internal static class GraphDives
{
    /// <summary>An open-circuit dive in metres with one sample every ten seconds.</summary>
    public static DiveLog Dive(int number, params DiveLogSample[] samples)
    {
        // The times are written into the array that was handed in, from 0 s in steps of 10 s,
        // which matches SampleRateMs. The dive holds that same array, so a test can still change
        // the times before it plots.
        LogDataUtil.PopulateSampleTimeStamp(samples, 10);
        return new()
        {
            DiveLogHeader = new() { DiveNumber = number, SampleRateMs = 10_000, SurfacePressure = 1013, Salinity = 1030, DisplayMode = DiveLogModeUtils.MODE_OC_TEC, AI_Mode = 1 },
            DiveLogFooter = new(),
            FinalLog = new() { Product = FinalLog.VARROW2_PRODUCT, LogVersion = 15 },
            DiveLogSamples = samples,
        };
    }

    /// <summary>
    /// Only the first sample has a no-deco limit and a GF99 other than zero: Dive(7, 0, 10) has 99
    /// and 1 at 0 s, and zeros at 10 s.
    /// </summary>
    public static DiveLog Dive(int number, params float[] depths)
        => Dive(number, [.. depths.Select((depth, index) => new DiveLogSample { Depth = depth, CurrentNoDecoLimit = index == 0 ? 99 : 0, Gf99 = index == 0 ? 1 : 0 })]);

    /// <summary>Its samples hold pressures.</summary>
    public static DiveLog Freedive(int number, params float[] millibars)
    {
        // The values go into Depth unchanged; it is the header, set afterwards, that makes them
        // millibars.
        var dive = Dive(number, millibars);
        dive.DiveLogHeader.Mode = dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_FREEDIVE;
        dive.DiveLogHeader.DiveSampleUnitSystem = DiveLogHeader.DEPTH_UNITS_MILLIBARS;
        return dive;
    }

    /// <summary>
    /// T must fit what the assembler of this series creates, or the cast throws.
    /// </summary>
    public static T DataOf<T>(this DiveLog dive, GraphSeriesType type)
        where T : GraphSeriesData
        => (T)GraphSeriesDictionaries.GraphSeriesSampleAssemblers[type].CreateSampleDataObject(dive, dive.DiveLogSamples, new(dive, dive.DiveLogSamples));

    /// <summary>
    /// The sample lists stand in the order of the dives, one list for each.
    /// </summary>
    public static List<GraphableDataContainer> Convert(params DiveLog[] dives) => DiveLogToGraphConverter.ConvertDivesToGraphableData(
        dives, [.. dives.Select(dive => dive.DiveLogSamples)], ValidSeriesMapRetriever.GetGraphValidityMap(dives));

    public static PlotModel Plot(IReadOnlyList<GraphableDataContainer> data, GraphDisplayType displayType = GraphDisplayType.Standard)
    {
        var style = new GraphStyleContainer(GraphStyles.Screen) { GraphDisplayType = displayType, DistinguishMultigraphLines = displayType != GraphDisplayType.Sequential };
        var model = PlotModelFabricator.InitializeNewPlotModel(GraphStyles.Screen);
        // Lines and milestones are both made from the converted data, so that they agree on where
        // a dive lies on the time axis.
        var shown = DiveGraphDataConverter.GetModifiedDataForDisplayType(data, displayType);
        PlotModelDataHandler.SetPlotModelWithGraphableData(shown, model, style, GraphStyles.Screen);
        PlotMilestoneAxisUtil.AddMilestoneDataToPlotModel(model, GraphMilestoneAssembler.AssembleMilestoneData(shown, style));
        return model;
    }

    /// <summary>Lays the plot out as on the screen and returns what it draws.</summary>
    public static DrawnShapes Draw(this PlotModel model, double width = 1000)
    {
        var shapes = new DrawnShapes();
        ((IPlotModel)model).Update(true);
        ((IPlotModel)model).Render(shapes, new OxyRect(0, 0, width, 400));
        // OxyPlot keeps an exception from updating or rendering in the model and does not throw
        // it, so without this check a failed plot would pass for a drawn one.
        Assert.Null(model.GetLastPlotException());
        return shapes;
    }
}

/// <summary>Notes the shapes that a plot draws.</summary>
internal sealed class DrawnShapes : ClippingRenderContext
{
    public List<(IReadOnlyList<ScreenPoint> Points, OxyColor Colour)> Lines { get; } = [];
    public List<(OxyRect Area, OxyColor Colour)> Rectangles { get; } = [];
    public List<string> Texts { get; } = [];

    /// <summary>
    /// The points are copied, so a list that the caller fills again does not change what was noted.
    /// </summary>
    public override void DrawLine(IList<ScreenPoint> points, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[] dashArray, LineJoin lineJoin)
        => Lines.Add(([.. points], stroke));

    public override void DrawPolygon(
        IList<ScreenPoint> points, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[] dashArray, LineJoin lineJoin)
    {
    }

    /// <summary>
    /// Only the fill is noted, not the stroke.
    /// </summary>
    public override void DrawRectangle(OxyRect rectangle, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode)
        => Rectangles.Add((rectangle, fill));

    public override void DrawText(
        ScreenPoint p, string text, OxyColor fill, string fontFamily, double fontSize, double fontWeight, double rotation, HorizontalAlignment horizontalAlignment,
        VerticalAlignment verticalAlignment, OxySize? maxSize)
        => Texts.Add(text);

    /// <summary>
    /// A fixed size for each character keeps the layout independent of installed fonts: "Depth" is
    /// 30 wide and 12 high, and null is 0 wide.
    /// </summary>
    public override OxySize MeasureText(string text, string fontFamily, double fontSize, double fontWeight) => new((text?.Length ?? 0) * 6, 12);

    /// <summary>
    /// Clipping changes nothing here, so shapes are noted in full even where they leave the
    /// clipping area.
    /// </summary>
    protected override void SetClip(OxyRect clippingRectangle)
    {
    }

    protected override void ResetClip()
    {
    }
}
