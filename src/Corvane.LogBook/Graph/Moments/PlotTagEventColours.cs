/*
 * Maps the number of a tag's kind to a fixed colour; a number without an entry of its own gets
 * blue, so no value fails.
 */
using OxyPlot;

namespace Corvane.LogBook.Graph;

internal static class PlotTagEventColours
{
    /// <summary>The colour of a diver's tag by its kind.</summary>
    public static OxyColor TagTypeToColour(uint tagType) => tagType switch
    {
        0 => OxyColors.Aquamarine,
        1 => OxyColors.White,
        2 => OxyColors.Red,
        3 => OxyColors.Green,
        4 => OxyColors.Yellow,
        5 => OxyColors.DarkRed,
        TagInfoEvent.DiveStart => OxyColors.DarkViolet,
        _ => OxyColors.Blue,
    };
}
