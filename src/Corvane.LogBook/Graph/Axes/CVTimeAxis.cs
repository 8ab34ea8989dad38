using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>Seconds since the start of the dive, with marks on round times such as 00:05:00.</summary>
internal sealed class CVTimeAxis : TimeSpanAxis
{
    // Labels have no fractions of a second, and there is always one to be seen.
    public CVTimeAxis() => (MinimumMajorStep, MinimumRange) = (1, 2);

    /// <summary>Before the first drawing there is no range yet.</summary>
    public bool IsZoomedIn => ActualMaximum > ActualMinimum && (ActualMinimum > Minimum || ActualMaximum < Maximum);

    // The margin before the dive has no time of its own.
    protected override string FormatValueOverride(double x) => x < 0 ? "" : UnitFormatter.SecondsToIsoTime(x);
}
