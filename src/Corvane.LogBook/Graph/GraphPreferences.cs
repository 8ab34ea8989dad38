using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>What the diver chose for all dive graphs.</summary>
public static class GraphPreferences
{
    private const string InfoPanelTextKey = "InfoPanelHoverTextPreference";
    private const string InfoPanelPositionKey = "InfoPanelPositionPreference";
    private const string PlotPanelPositionKey = "PlotPanelPositionPreference";
    private const string AnimationKey = "GraphUseAnimationPreference";
    private const string ClampKey = "ClampDiveEnds";
    private const string MaxDepthKey = "PrefMilestonesMaxDepth";
    private const string HalfPressureKey = "PrefMilestonesHalfPressure";
    private const string OneThirdPressureKey = "PrefMilestonesOneThirdPressure";
    private const string TwoThirdsPressureKey = "PrefMilestonesTwoThirdsPressure";

    // The info panel's texts and both positions are each one of three choices.
    private const int LastChoice = 2;

    private const GraphSeriesType ShownAtFirst = Depth | Deco | NDL | GF99 | GasSwitches | Events | Milestones
        | AveloBuoyancy | AveloPercentAir | AveloPumpingStatus | GasDensity;

    /// <summary>Raised when open graphs have to be made anew with a changed preference.</summary>
    public static event Action? GraphPreferencesChanged;

    public static bool GetGraphTogglePreference(GraphSeriesType seriesType)
        => IsOn(seriesType.ToString(), otherwise: seriesType != None && ShownAtFirst.HasFlag(seriesType));

    /// <summary>
    /// Raises no event, as the graph shows or hides the series itself. The choice for the depth is not stored: new graphs show it.
    /// </summary>
    public static void UpdateGraphTogglePreference(GraphSeriesType seriesType, bool isShown)
    {
        if (seriesType != Depth) Store(seriesType.ToString(), isShown);
    }

    public static int GetInfoPanelTextPreference() => Preferences.GetInt(InfoPanelTextKey);

    public static void SetInfoPanelTextPreference(int choice)
    {
        if (StoreChoice(InfoPanelTextKey, choice)) GraphPreferencesChanged.Raise();
    }

    public static int GetInfoPanelPositionPreference() => Preferences.GetInt(InfoPanelPositionKey);

    public static void SetInfoPanelPositionPreference(int position) => StoreChoice(InfoPanelPositionKey, position);

    public static int GetPlotPanelPositionPreference() => Preferences.GetInt(PlotPanelPositionKey);

    public static void SetPlotPanelPositionPreference(int position)
    {
        if (StoreChoice(PlotPanelPositionKey, position)) GraphPreferencesChanged.Raise();
    }

    public static bool GetGraphGridPreference() => IsOn(SettingDefinitions.PREF_GRID_LINE_STYLE, otherwise: false);

    public static void SetGraphGridPreference(bool isOn) => StoreAndTell(SettingDefinitions.PREF_GRID_LINE_STYLE, isOn);

    public static bool GetGraphAnimationPreference() => IsOn(AnimationKey, otherwise: false);

    public static void SetGraphAnimationPreference(bool isOn) => StoreAndTell(AnimationKey, isOn);

    /// <summary>Whether the time at the surface after a dive is left out.</summary>
    public static bool GetGraphClampPreference() => IsOn(ClampKey, otherwise: true);

    /// <summary>Counts as a change of the settings, upon which graphs get their dives again and take other samples.</summary>
    public static void SetGraphClampPreference(bool isOn)
    {
        Store(ClampKey, isOn);
        Settings.ForceSettingsChanged();
    }

    public static bool GetMaxDepthMilestonePreference() => IsOn(MaxDepthKey, otherwise: true);

    public static void SetMaxDepthMilestonePreference(bool isOn) => StoreAndTell(MaxDepthKey, isOn);

    public static bool GetHalfPressureMilestonePreference() => IsOn(HalfPressureKey, otherwise: true);

    public static void SetHalfPressureMilestonePreference(bool isOn) => StoreAndTell(HalfPressureKey, isOn);

    public static bool GetOneThirdPressureMilestonePreference() => IsOn(OneThirdPressureKey, otherwise: true);

    public static void SetOneThirdPressureMilestonePreference(bool isOn) => StoreAndTell(OneThirdPressureKey, isOn);

    public static bool GetTwoThirdsPressureMilestonePreference() => IsOn(TwoThirdsPressureKey, otherwise: true);

    public static void SetTwoThirdsPressureMilestonePreference(bool isOn) => StoreAndTell(TwoThirdsPressureKey, isOn);

    private static bool IsOn(string key, bool otherwise) => Preferences.GetInt(key, otherwise ? 1 : 0) == 1;

    private static void Store(string key, bool isOn) => Preferences.SetInt(key, isOn ? 1 : 0);

    private static void StoreAndTell(string key, bool isOn)
    {
        Store(key, isOn);
        GraphPreferencesChanged.Raise();
    }

    private static bool StoreChoice(string key, int choice)
    {
        if (choice is < 0 or > LastChoice) return false;
        Preferences.SetInt(key, choice);
        return true;
    }
}
