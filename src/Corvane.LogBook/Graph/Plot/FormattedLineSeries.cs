using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>A line that knows how its values are written.</summary>
internal class FormattedLineSeries : LineSeries
{
    public string NumberFormatString { get; set; } = "0.0";
}
