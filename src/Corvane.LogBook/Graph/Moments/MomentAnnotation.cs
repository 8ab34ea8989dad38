using OxyPlot;
using OxyPlot.Annotations;

namespace Corvane.LogBook.Graph;

/// <summary>A quiet vertical line at a moment of a dive, with its text where <see cref="MomentLabels"/> finds a place.</summary>
internal sealed class MomentAnnotation : LineAnnotation
{
    private const byte LineAlpha = 0x58;
    private const byte FaintLineAlpha = LineAlpha / 2;
    private const byte FaintTextAlpha = 0xB0;
    private const byte GroundAlpha = 0xA0;

    public bool IsHovered { get; set; }

    /// <summary>Where the text stands; none while it is left out.</summary>
    public OxyRect? Label { get; set; }

    /// <summary>The text has no free place, and is only there while the pointer is on the line.</summary>
    public bool IsCrowdedOut { get; set; }

    public OxySize MeasureText(IRenderContext rc) => rc.MeasureText(Text!, ActualFont, ActualFontSize, ActualFontWeight);

    public override void Render(IRenderContext rc)
    {
        // All texts get their places together, before the first is drawn.
        if (PlotModel.Annotations.OfType<MomentAnnotation>().First() == this) MomentLabels.Place(PlotModel, rc);
        var (area, x) = (PlotModel.PlotArea, XAxis!.Transform(X));
        // The markers between dives in a row belong to no dive and are never faint.
        var isFaint = !IsHovered && ToolTip is not "" && LineStrength.HasSeveralDives(PlotModel);
        var (lineAlpha, textAlpha) = isFaint ? (FaintLineAlpha, FaintTextAlpha) : (LineAlpha, ActualTextColor.A);
        rc.DrawLine([new(x, area.Top), new(x, area.Bottom)], OxyColor.FromAColor(lineAlpha, Color), StrokeThickness, EdgeRenderingMode, null, LineJoin);
        if (Label is not { } label) return;
        rc.DrawRectangle(label.Inflate(2, 2), OxyColor.FromAColor(GroundAlpha, PlotModel.Background), OxyColors.Undefined, 0, EdgeRenderingMode);
        rc.DrawText(
            new(label.Left, label.Top), Text!, OxyColor.FromAColor(textAlpha, ActualTextColor), ActualFont, ActualFontSize, ActualFontWeight, -90, HorizontalAlignment.Right, VerticalAlignment.Top);
    }
}
