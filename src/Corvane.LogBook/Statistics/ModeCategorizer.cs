using Corvane.Dives;
using static Corvane.Dives.DiveLogModeUtils;

namespace Corvane.LogBook.Statistics;

/// <summary>
/// Groups the dives by their mode, always in the same order. A dive of a mode not listed here counts only among all dives.
/// </summary>
internal sealed class ModeCategorizer(string allResultsHeading = "") : ICategorizer
{
    private static readonly (string Name, int[] DisplayModes)[] Modes =
    [
        ("OC Rec", [MODE_OC_REC]),
        ("OC Tec", [MODE_OC_TEC]),
        ("CC/BO", [MODE_CC_BO_1, MODE_CC_BO_2]),
        ("Gauge", [MODE_GUAGE]),
        ("PPO2 Display", [MODE_PPO2_DISPLAY]),
        ("SC/BO", [MODE_SC_BO]),
        ("Free Dive", [MODE_FREEDIVE]),
        ("Avelo", [MODE_AVELO]),
    ];

    public CategoryModel GetCategoryModel(IReadOnlyList<DiveLog> dives, string categoryName, bool includeEmpty)
    {
        var groups = Modes
            .Select(mode => (mode.Name, Dives: dives.Where(dive => mode.DisplayModes.Contains(dive.DiveLogHeader.DisplayMode)).ToList()))
            .Where(group => includeEmpty || group.Dives.Count > 0)
            .ToList();
        return new CategoryModel(categoryName, [allResultsHeading, .. groups.Select(group => group.Name)], [dives, .. groups.Select(group => group.Dives)]);
    }
}
