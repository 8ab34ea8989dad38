using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>Seconds since the start of the dive, with marks on round times such as 00:05:00.</summary>
internal sealed class CVTimeAxis : TimeSpanAxis
{
    /// <summary>How much room a label takes, in heights of its letters.</summary>
    private const double LabelWidth = 5;

    // Marks stand at least a second apart, because their labels have no fractions, and two seconds always show one mark.
    public CVTimeAxis() => (MinimumMajorStep, MinimumRange) = (1, 2);

    /// <summary>False before the first drawing, when the axis has no range yet.</summary>
    public bool IsZoomedIn => ActualMaximum > ActualMinimum && (ActualMinimum > Minimum || ActualMaximum < Maximum);

    /// <summary>Sets the marks further apart where their labels would run into each other, as in a small picture.</summary>
    protected override double CalculateActualInterval(double availableSize, double maxIntervalSize, double minIntervalCount, double maxIntervalCount)
    {
        var interval = base.CalculateActualInterval(availableSize, maxIntervalSize, minIntervalCount, maxIntervalCount);
        var room = availableSize / Math.Abs(ActualMaximum - ActualMinimum);
        while (room > 0 && interval * room < LabelWidth * ActualFontSize) interval *= 2;
        return interval;
    }

    // The axis begins a little before the dive, where a mark gets no label.
    protected override string FormatValueOverride(double x) => x < 0 ? "" : UnitFormatter.SecondsToIsoTime(x);
}
