/*
 * Names the battery by its number in the dive's header; a number outside 1 to 5 gives the
 * localized abbreviation instead.
 */
namespace Corvane.Dives;

public static class DiveLogBatteryUtil
{
    public static string GetBatteryType(DiveLogHeader header) => header.BatteryType switch
    {
        1 => "Alkaline",
        2 => "Lithium",
        3 => "NiMH",
        4 => "Saft",
        5 => "Li-Ion",
        _ => LocalizeHelper.Get("dive_computer/not_applicable_abbreviation"),
    };
}
