using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>A value axis whose marks stand on round numbers near its step: 0, 10, 20 where the step is 9.</summary>
internal sealed class ValueAxis : LinearAxis
{
    private static readonly double[] RoundNumbers = [1, 2, 5, 10];

    public override void GetTickValues(out IList<double> majorLabelValues, out IList<double> majorTickValues, out IList<double> minorTickValues)
    {
        var magnitude = Math.Pow(10, Math.Floor(Math.Log10(ActualMajorStep)));
        ActualMajorStep = magnitude * RoundNumbers.MinBy(number => Math.Abs(Math.Log(number * magnitude / ActualMajorStep)));
        ActualMinorStep = ActualMajorStep / 2;
        base.GetTickValues(out majorLabelValues, out majorTickValues, out minorTickValues);
    }
}
