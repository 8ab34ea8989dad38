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

    public GraphSelectionTests() => _plot.Draw();

    private (int Left, int Right)? Stretch => _selection.Selection is var (left, right) ? ((int)Math.Round(left.Hit.DataPoint.X), (int)Math.Round(right.Hit.DataPoint.X)) : null;

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void A_pointer_that_hovers_never_drags()
    {
        Move(100);
        Assert.NotEmpty(_selection.Hover!.Lines);
        Drag(100, 300);
        Assert.Null(Stretch);
        GraphPreferences.SetInfoPanelTextPreference((int)InfoPanelHoverTextPreference.None);
        Move(200);
        Assert.Empty(_selection.Hover!.Lines);
        _selection.HideHoverInfoPanel();
        Assert.Null(_selection.Hover);
    }

    [Fact]
    public void A_stretch_is_dragged_out_in_either_direction()
    {
        _selection.InteractionType = GraphInteractionType.Selection;
        Move(200);
        Assert.Empty(_selection.Hover!.Lines);
        Drag(200, 300);
        Assert.Equal((200, 300), Stretch);
        Assert.Contains(_selection.Selection!.Value.Left.Lines, line => line.Value.Contains("Max"));
        Assert.Contains(_selection.Selection!.Value.Right.Lines, line => line.Value.Contains("Avg"));
        Move(400);
        Assert.Equal(((200, 300), null), (Stretch, _selection.Hover));

        _selection.ResetZoomFeature();
        Drag(200, 300, 100);
        Assert.Equal((100, 200), Stretch);
        Assert.Contains(_selection.Selection!.Value.Right.Lines, line => line.Value.Contains("Max"));
    }

    [Fact]
    public void A_stretch_of_a_few_pixels_was_not_meant()
    {
        _selection.InteractionType = GraphInteractionType.Selection;
        Drag(200, 300, 203);
        Assert.Null(Stretch);
    }

    [Theory]
    [InlineData(200, 100, 100, 300)]
    [InlineData(300, 400, 200, 400)]
    [InlineData(200, 350, 300, 350)]
    [InlineData(250, 400, 200, 300)]
    public void An_end_can_be_taken_hold_of(int from, int to, int left, int right)
    {
        _selection.InteractionType = GraphInteractionType.Selection;
        Drag(200, 300);
        Drag(from, to);
        Assert.Equal((left, right), Stretch);
    }

    private ScreenPoint At(double seconds) => new(PlotSeriesAxisTime.GetExistingTimeAxis(_plot)!.Transform(seconds), 100);

    private void Move(double seconds) => _selection.ShowAndUpdateInfoPanel(PerpetualTrackerManipulator.GetResultFromDepthSeriesInRange(_plot, At(seconds))!);

    private void Drag(double from, params double[] way)
    {
        Move(from);
        _selection.BeginUserSelection(At(from));
        foreach (var seconds in way) Move(seconds);
        _selection.EndSelectionUpdate();
    }
}
