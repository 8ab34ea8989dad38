using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>
/// Gives the texts of all moments their places, clear of the profiles and of each other. What finds none is left out until the
/// pointer is on its line; then the texts in its way go, and all others stay where they are.
/// </summary>
internal static class MomentLabels
{
    private const double Clearance = 4;
    private const double Gap = 8;

    public static void Place(PlotModel plotModel, IRenderContext rc)
    {
        List<MomentAnnotation> moments = [.. plotModel.Annotations.OfType<MomentAnnotation>()];
        List<LineSeries> lines = [.. plotModel.Series.OfType<LineSeries>().Where(line => line is { IsVisible: true, Points.Count: > 1 })];
        var (area, seen, crowdedOut) = (plotModel.PlotArea, new List<MomentAnnotation>(), new List<(MomentAnnotation Moment, OxyRect Usual)>());
        foreach (var moment in moments)
        {
            (moment.Label, moment.IsCrowdedOut) = (null, false);
            // Dives over one another often begin with the same gas, for which one text is enough.
            if (seen.Exists(other => other.Text == moment.Text && Math.Abs(XOf(other) - XOf(moment)) < Clearance)) continue;
            var usual = FindUsualPlace(moment, moments, rc);
            moment.Label = FindFreePlace(usual, area, [.. LabelsBeside(usual, seen), .. CurvesBeside(usual, moment, lines)]);
            seen.Add(moment);
            if (moment.Label is not null) continue;
            moment.IsCrowdedOut = true;
            crowdedOut.Add((moment, usual));
        }

        foreach (var (moment, usual) in crowdedOut.Where(entry => entry.Moment.IsHovered))
        {
            if (FindFreePlace(usual, area, [.. LabelsBeside(usual, seen.Where(other => other.IsHovered))]) is not { } place) continue;
            foreach (var other in seen)
                if (other.Label is { } label && IsBeside(label, place) && label.Top < place.Bottom + Clearance && label.Bottom > place.Top - Clearance) other.Label = null;
            moment.Label = place;
        }
    }

    private static double XOf(MomentAnnotation moment) => moment.XAxis!.Transform(moment.X);

    /// <summary>At the right of the line, unless another one or the edge cuts the text there and nothing does at the left.</summary>
    private static OxyRect FindUsualPlace(MomentAnnotation moment, List<MomentAnnotation> moments, IRenderContext rc)
    {
        var (area, size) = (moment.PlotModel.PlotArea, moment.MeasureText(rc));
        var (right, left) = (XOf(moment) + Clearance, XOf(moment) - Clearance - size.Height);
        return new(IsCut(right) && !IsCut(left) ? left : right, area.Top + moment.TextMargin, size.Height, size.Width);

        bool IsCut(double from) => from < area.Left || from + size.Height > area.Right || moments.Exists(other => XOf(other) is var x && x > from && x < from + size.Height);
    }

    /// <summary>The first place from the usual one downwards, else from the top.</summary>
    private static OxyRect? FindFreePlace(OxyRect usual, OxyRect area, List<(double Top, double Bottom)> taken)
    {
        return Find(usual.Top) ?? Find(area.Top + Clearance);

        OxyRect? Find(double from)
        {
            for (var top = from; top + usual.Height <= area.Bottom; top += Clearance)
                if (!taken.Exists(part => top < part.Bottom && top + usual.Height > part.Top)) return new(usual.Left, top, usual.Width, usual.Height);
            return null;
        }
    }

    private static IEnumerable<(double Top, double Bottom)> LabelsBeside(OxyRect place, IEnumerable<MomentAnnotation> moments)
        => moments.Select(moment => moment.Label).OfType<OxyRect>().Where(label => IsBeside(label, place)).Select(label => (label.Top - Gap, label.Bottom + Gap));

    private static bool IsBeside(OxyRect one, OxyRect other) => one.Left < other.Right && one.Right > other.Left;

    /// <summary>
    /// The heights at which the text would lie on a curve: on a profile, or on the line that the moment belongs to, such as a tank's.
    /// </summary>
    private static IEnumerable<(double Top, double Bottom)> CurvesBeside(OxyRect place, MomentAnnotation moment, List<LineSeries> lines)
    {
        var (from, to) = (moment.XAxis!.InverseTransform(place.Left - Clearance), moment.XAxis.InverseTransform(place.Right));
        foreach (var line in lines)
        {
            var isOwn = line.ToolTip == moment.ToolTip && OxyColor.FromAColor(moment.Color.A, line.Color) == moment.Color;
            var (start, end) = (Math.Max(from, line.Points[0].X), Math.Min(to, line.Points[^1].X));
            if ((!isOwn && line is not DepthLineSeries) || start > end) continue;
            var ((before, first), (after, last)) = (line.Points.PlaceAt(start), line.Points.PlaceAt(end));
            IEnumerable<DataPoint> between = line.Points.Skip((int)before + 1).Take((int)after - (int)before);
            List<double> heights = [.. between.Prepend(first).Append(last).Select(point => line.Transform(point).Y)];
            yield return (heights.Min() - Clearance, heights.Max() + Clearance);
        }
    }
}
