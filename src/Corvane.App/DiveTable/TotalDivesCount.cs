using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.DiveTable;

/// <summary>How many dives pass the filter, out of how many.</summary>
public sealed class TotalDivesCount : TextBlock
{
    /// <summary>Shows the two numbers without words.</summary>
    public bool SmallDisplay { get; set; }

    protected override Type StyleKeyOverride => typeof(TextBlock);

    public void Show(int current, int total)
        => this[!RichText.TextProperty] = SmallDisplay
            ? Term.Binding($"{current}/{total}")
            : Term.Binding("dive_list/f_visible_of_0_1", UIStandards.ApplyValueColour($"{current}"), UIStandards.ApplyValueColour($"{total}"));
}
