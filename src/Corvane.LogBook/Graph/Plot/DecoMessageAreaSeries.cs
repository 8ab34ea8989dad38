using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>The depths that the diver may not yet ascend to: from the surface down to the next decompression stop.</summary>
internal sealed class DecoMessageAreaSeries : AreaSeries
{
    /// <summary>Stands before the time to the surface that there would be after five more minutes at this depth.</summary>
    public const string TtsAtPlusFiveTitle = "@+5: ";

    private const double ShareOfFill = 0.4;

    public List<MessagePoint> TtsMessagePoints { get; set; } = [];
    public List<MessagePoint> TtsAtPlusFiveMessagePoints { get; set; } = [];
    public List<MessagePoint> DecoMessagePoints { get; set; } = [];

    /// <summary>A point for every sample, also where there is no stop.</summary>
    public List<DataPoint> TrackerDataPoints { get; set; } = [];

    public bool IsFilled { get; init; }

    /// <summary>Where the line is faint, its area is fainter too.</summary>
    public override void Render(IRenderContext rc)
    {
        Fill = IsFilled ? OxyColor.FromAColor((byte)(ActualColor.A * ShareOfFill), ActualColor) : OxyColors.Transparent;
        base.Render(rc);
    }

    public TrackerHitResult? GetNearestTrackerDataPointToX(ScreenPoint point)
    {
        var index = TrackerDataPoints.NearestTo(InverseTransform(point).X);
        if (index < 0) return null;
        var nearest = TrackerDataPoints[index];
        return new() { Series = this, DataPoint = nearest, Position = Transform(nearest), Item = nearest, Index = index };
    }

    /// <summary>The text nearest in time followed by the unit; empty when there is no text.</summary>
    public string GetNearestStringToX(List<MessagePoint> messagePoints, ScreenPoint point, string units)
        => messagePoints.NearestTo(InverseTransform(point).X) is { Message.Length: > 0 } nearest ? nearest.Message + units : "";
}
