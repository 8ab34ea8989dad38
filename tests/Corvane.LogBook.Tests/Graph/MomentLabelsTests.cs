/*
 * Checks where the texts of gas changes are placed when thirteen dives crowd them into the same
 * spot. The plot is drawn, the places are read from the annotations, then one hidden text is
 * hovered and the plot drawn again. Places are worked out while drawing, so Labels and AssertClear
 * must follow a Draw.
 */
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;

namespace Corvane.LogBook.Tests.Graph;

public sealed class MomentLabelsTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void Texts_cover_neither_profiles_nor_each_other_and_come_with_the_pointer_where_there_is_no_place()
    {
        // Without this the maximum depth would add moments of its own to the gas changes.
        GraphPreferences.SetMaxDepthMilestonePreference(false);
        // All begin with one gas, and change to different ones in the same minute.
        // The last one changes as it begins, where there is no room beside the line.
        var plot = GraphDives.Plot(GraphDives.Convert([.. Enumerable.Range(1, 13).Select(number => GraphDives.Dive(number, [.. Enumerable.Range(0, 200).Select(sample
            => new DiveLogSample { Depth = Math.Min(30, sample), CurrentGasO2Percent = sample < (number == 13 ? 2 : 100) ? 21 : 30 + number })]))]));
        var moments = plot.Annotations.Cast<MomentAnnotation>().ToList();

        // The gas that all dives begin with is written once, not thirteen times.
        Assert.Single(plot.Draw().Texts, moments[0].Text);
        var shown = Labels();
        // Some texts must find a place and some must not, or the hovering below would have nothing
        // to show.
        Assert.InRange(shown.Count, 3, 12);
        AssertClear();

        var hidden = moments.First(moment => moment.IsCrowdedOut);
        hidden.IsHovered = true;
        Assert.Contains(hidden.Text, plot.Draw().Texts);
        AssertClear();
        // A place is compared along with its moment, so the hovered text may not push another one
        // aside.
        Assert.All(Labels().Where(label => label.Moment != hidden), label => Assert.Contains(label, shown));

        List<(MomentAnnotation Moment, OxyRect Place)> Labels() => [.. moments.Where(moment => moment.Label is not null).Select(moment => (moment, moment.Label!.Value))];

        void AssertClear()
        {
            // All profiles lie at 30 m from the 31st sample on, so one height on the screen serves
            // for every dive.
            var bottom = plot.Series.OfType<DepthLineSeries>().First().Transform(new DataPoint(1000, 30)).Y;
            Assert.All(Labels(), label => Assert.InRange(label.Place.Left, plot.PlotArea.Left, plot.PlotArea.Right - label.Place.Width));
            // Y grows downwards, so a label lies wholly above the line or wholly below it. Only
            // the hovered one may cover it.
            Assert.All(Labels(), label => Assert.True(label.Moment.IsHovered || label.Place.Bottom < bottom || label.Place.Top > bottom));
            // Two rectangles overlap when each begins before the other ends in both directions;
            // edges that just touch pass.
            Assert.All(Labels(), one => Assert.DoesNotContain(Labels(), other => one.Moment != other.Moment
                && one.Place.Left < other.Place.Right && other.Place.Left < one.Place.Right && one.Place.Top < other.Place.Bottom && other.Place.Top < one.Place.Bottom));
        }
    }
}
