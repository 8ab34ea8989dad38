namespace Corvane.LogBook.Details;

/// <summary>
/// The choices of a dive's details. A dive stores the English key; the diver reads its translation. The first choice,
/// an empty text, means that nothing is set.
/// </summary>
public static class DiveDetailsDropdownValueFactory
{
    public static DetailChoices Weather { get; } = Make("Sunny", "Cloudy", "Foggy", "Windy", "Rainy", "Night");

    public static DetailChoices Platform { get; } = Make(
        "Beach/Shore", "Pier", "Small boat", "Charter boat", "Live-aboard", "Barge", "Landside", "Hyperbaric Facility", "Other");

    public static DetailChoices Environment { get; } = Make(
        "Ocean/Sea", "Lake/Quarry", "River/Spring", "Cave/Cavern", "Pool", "Chamber", "Under Ice", "Other");

    public static DetailChoices Conditions { get; } = Make("Waves", "Surge", "Current");

    public static DetailChoices Dress { get; } = Make("Dive Skin", "Wet Suit", "Dry Suit", "Hot water suit", "Other", "Semi-Dry suit");

    public static DetailChoices Apparatus { get; } = Make(
        "Single Tank", "Doubles", "Sidemount", "Rebreather", "Free", "Surface Supplied", "Chamber", "Experimental", "Other");

    public static DetailChoices ThermalComfort { get; } = Make("Very Hot", "Hot", "Warm/Neutral", "Cool", "Cold", "Very Cold");

    public static DetailChoices Workload { get; } = Make("Resting", "Light", "Moderate", "Severe", "Exhausting");

    public static DetailChoices Problems { get; } = MakeWithNoProblem(
        "Equalization", "Out of air", "Buoyancy", "Shared air", "Rapid ascent", "Sea sickness", "Other");

    public static DetailChoices Malfunctions { get; } = MakeWithNoProblem(
        "Face mask", "Fins", "Weight belt", "BC", "Thermal protection", "Dive computer", "Depth gauge", "Pressure gauge",
        "Breathing apparatus", "Deco reel", "Other");

    public static DetailChoices ExposureToAltitude { get; } = MakeWithNoProblem(
        "Commercial aircraft", "Unpressurized aircraft", "MedEvac aircraft", "Ground transportation", "Helicopter");

    public static DetailChoices Symptoms { get; } = new(["", "No", "Yes"], ["", "common/no", "common/yes"]);

    public static string ConvertKeyToLocalized(string key)
        => key.Length == 0 ? "" : LocalizeHelper.TermOf("dive_details", key);

    private static DetailChoices Make(params string[] keys) => new(["", .. keys], ["", .. keys.Select(ConvertKeyToLocalized)]);

    private static DetailChoices MakeWithNoProblem(params string[] keys)
        => new(["", "None", .. keys], ["", "dive_details/no_problem", .. keys.Select(ConvertKeyToLocalized)]);
}

/// <summary>The stored keys of a list of choices and, place by place, the terms that the diver reads.</summary>
public sealed record DetailChoices(IReadOnlyList<string> Keys, IReadOnlyList<string> Terms)
{
    /// <summary>
    /// Answers −1 for a text that is none of the choices, as an import may bring. The dive keeps it, but no choice is shown.
    /// </summary>
    public int IndexOf(string? stored)
    {
        for (var i = 0; i < Keys.Count; i++)
            if (Keys[i].Equals(stored ?? "", StringComparison.OrdinalIgnoreCase)) return i;
        return -1;
    }
}
