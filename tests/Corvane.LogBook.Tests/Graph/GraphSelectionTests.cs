/*
 * Drives the selection controller as a pointer or finger would, on one plotted dive. Times in
 * seconds are turned into screen points, looked up on the depth series and handed to the
 * controller, which offers either a hover reading or a selected stretch. Move and Drag hide that
 * sequence from the tests, and Stretch reads the outcome back in seconds.
 */
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;

namespace Corvane.LogBook.Tests.Graph;

/// <summary>A pointer over a dive of 500 s on a graph of about 2 px to the second.</summary>
public sealed class GraphSelectionTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly GraphUserSelectedDataDisplayController _selection = new();
    private readonly PlotModel _plot = GraphDives.Plot(GraphDives.Convert(GraphDives.Dive(7, [.. Enumerable.Range(0, 51).Select(i => 10f + i % 3)])));

    /// <summary>
    /// The time axis can't turn seconds into pixels until the plot has been laid out, which drawing
    /// does.
    /// </summary>
    public GraphSelectionTests() => _plot.Draw();

    /// <summary>
    /// The pattern fails on a null selection, which gives null. Pixels don't fall on whole seconds,
    /// hence the rounding.
    /// </summary>
    private (int Left, int Right)? Stretch => _selection.Selection is var (left, right) ? ((int)Math.Round(left.Hit.DataPoint.X), (int)Math.Round(right.Hit.DataPoint.X)) : null;

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void The_pointer_reads_until_it_drags_and_again_after_a_click()
    {
        Move(200);
        Assert.NotEmpty(_selection.Hover!.Lines);
        // Two seconds are about 4 px, too little for a stretch, so the hover reading stays and
        // follows to 202.
        Drag(200, 202);
        Assert.Equal((null, 202), (Stretch, (int)Math.Round(_selection.Hover!.Hit.DataPoint.X)));
        Drag(200, 300);
        Move(400);
        // While a stretch stands, moving on to 400 brings no hover reading back; only the reset
        // below does.
        Assert.Equal(((200, 300), null), (Stretch, _selection.Hover));

        _selection.ResetZoomFeature();
        GraphPreferences.SetInfoPanelTextPreference((int)InfoPanelHoverTextPreference.None);
        Move(200);
        Assert.Empty(_selection.Hover!.Lines);
        _selection.HideHoverInfoPanel();
        Assert.Null(_selection.Hover);
    }

    [Fact]
    public void A_finger_reads_or_drags_as_the_diver_chose()
    {
        // Without a choice of interaction a finger that moves only reads: the hover goes along to
        // 300 and nothing is selected.
        Drag(isFinger: true, 200, 300);
        Assert.Equal((null, 300), (Stretch, (int)Math.Round(_selection.Hover!.Hit.DataPoint.X)));
        _selection.InteractionType = GraphInteractionType.Selection;
        Drag(isFinger: true, 200, 300);
        Assert.Equal((200, 300), Stretch);
        // The finger comes down 10 s, about 20 px, beside the right end and still takes hold of
        // it, so 300 becomes 400 and 200 stays.
        Drag(isFinger: true, 310, 400);
        Assert.Equal((200, 400), Stretch);
    }

    [Fact]
    public void A_stretch_is_dragged_out_in_either_direction()
    {
        Drag(200, 300);
        Assert.Equal((200, 300), Stretch);
        // The maximum stands at the end where the drag began and the average at the one that
        // moved. Below, the drag begins at 250 and ends at 100, so the maximum is on the right.
        Assert.Contains(_selection.Selection!.Value.Left.Lines, line => line.Value.Contains("Max"));
        Assert.Contains(_selection.Selection!.Value.Right.Lines, line => line.Value.Contains("Avg"));

        // 250 is about 100 px from both ends of the old stretch, so a new one begins there. It
        // first runs to 300, then crosses its own start.
        Drag(250, 300, 100);
        Assert.Equal((100, 250), Stretch);
        Assert.Contains(_selection.Selection!.Value.Right.Lines, line => line.Value.Contains("Max"));
    }

    [Fact]
    public void A_stretch_of_a_few_pixels_was_not_meant()
    {
        // The distance at release counts, not the farthest one: 203 is about 6 px from 200,
        // although the drag had reached 300.
        Drag(200, 300, 203);
        Assert.Null(Stretch);
    }

    /// <summary>
    /// Each case starts from a stretch of 200 to 300. In the last one the left end is pulled past
    /// the right, so 300 becomes the left end and 350 the right.
    /// </summary>
    [Theory]
    [InlineData(200, 100, 100, 300)]
    [InlineData(300, 400, 200, 400)]
    [InlineData(200, 350, 300, 350)]
    public void An_end_can_be_taken_hold_of(int from, int to, int left, int right)
    {
        Drag(200, 300);
        Drag(from, to);
        Assert.Equal((left, right), Stretch);
    }

    private ScreenPoint At(double seconds) => new(PlotSeriesAxisTime.GetExistingTimeAxis(_plot)!.Transform(seconds), 100);

    private void Move(double seconds) => _selection.ShowAndUpdateInfoPanel(PerpetualTrackerManipulator.GetResultFromDepthSeriesInRange(_plot, At(seconds))!);

    private void Drag(double from, params double[] way) => Drag(isFinger: false, from, way);

    /// <summary>
    /// The first Move gives the controller a reading at the start before the selection begins
    /// there. Ending comes last, since it settles whether the stretch is kept.
    /// </summary>
    private void Drag(bool isFinger, double from, params double[] way)
    {
        Move(from);
        _selection.BeginUserSelection(At(from), isFinger);
        foreach (var seconds in way) Move(seconds);
        _selection.EndSelectionUpdate();
    }
}
