/*
 * Lists a dive's programmed and breathed gases, transmitters, gas time remaining and gas
 * consumption as rows. Programmed gases come from the dive's header, breathed ones from the tank
 * profile that the caller passes in, which must belong to the same dive. Rows about settings go
 * through Setting, which shows "--" for a dive without settings.
 */
using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.LocalizeHelper;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Details;

/// <summary>Which gases were programmed and breathed, and what the transmitters were set to.</summary>
public static class RecordedGases
{
    public static IReadOnlyList<DetailRow> Of(DiveLog dive, TankProfileData profile)
    {
        // Taken first because the label of the last row depends on the outcome as well as its
        // value.
        var (consumptionLabel, consumption) = Consumption(dive, profile);
        return
        [
            new("dive_details/oc_programmed", List(DiveLogGasUtil.GetOcGasses(dive.DiveLogHeader), " ")),
            new("dive_details/oc_used", List(Used(dive, profile, openCircuit: true), " ")),
            new("dive_details/cc_programmed", List(DiveLogGasUtil.GetCcGasses(dive.DiveLogHeader), " ")),
            new("dive_details/cc_used", List(Used(dive, profile, openCircuit: false), " ")),
            new("dive_details/air_integration", Setting(dive, Get(DiveLogAIUtil.IsAIEnabled(dive) ? "common/on" : "common/off"))),
            new("dive_details/transmitters", Setting(dive, List(
                TankTransmitterProfileRetriever.GetTransmitterProfileForDive(dive)
                    .Where(transmitter => transmitter.IsOn)
                    .Select(transmitter => DisplayText.EscapeName(DiveLogGasUtil.GetDisplayableTankInfo(dive, transmitter))),
                "\n"))),
            new("dive_details/gas_time_remaining", Setting(dive, GasTimeRemaining(dive, profile))),
            new(consumptionLabel, consumption),
        ];
    }

    /// <summary>What the dive computer recorded, a minute. It means nothing once the gas was switched, as other tanks are breathed then.</summary>
    public static float? ConsumptionInPsi(DiveLog dive, TankProfileData profile)
        => HasConsumption(dive) && profile.GasProfiles.Count <= 1 ? dive.DiveLogFooter.AverageSacPSIPerMin : null;

    /// <summary>
    /// The text is worked out by the caller before this check, so it must be computable even for a
    /// dive without settings.
    /// </summary>
    private static string Setting(DiveLog dive, string text) => ToldValues.HasSettings(dive) ? text : DetailFigures.NoInfo;

    /// <summary>
    /// Duplicates are removed by display text, not by profile entry: a gas breathed, left and
    /// breathed again on the same circuit is listed once.
    /// </summary>
    private static IEnumerable<string> Used(DiveLog dive, TankProfileData profile, bool openCircuit) => profile.GasProfiles
        .Where(gas => DiveLogModeUtils.IsOpenCircuit(dive, gas.CircuitMode, gas.CircuitSwitchType) == openCircuit)
        .Select(gas => DiveLogGasUtil.GetGasAsString(gas.O2Percent, gas.HePercent))
        .Distinct();

    /// <summary>
    /// An empty list reads "none", which differs from "--": nothing was found, rather than nothing
    /// known.
    /// </summary>
    private static string List(IEnumerable<string> texts, string separator)
        => string.Join(separator, texts) is { Length: > 0 } list ? list : Get("common/none");

    private static string GasTimeRemaining(DiveLog dive, TankProfileData profile)
    {
        if (!DiveLogGtrUtil.GtrEnabled(dive)) return Get("common/off");
        // Tank indexes beyond the profile's tank data are dropped, since looking them up would
        // throw. With two tanks, index 2 is skipped.
        var tanks = string.Join(" + ", DiveLogGtrUtil.GetGTRTanks(dive)
            .Where(index => index < profile.TankData.Count)
            .Select(index => DiveLogByteUtil.GetDisplayableTankTitle(profile.TankData[index].DiveTransmitter)));
        // Air integration must be on and at least one tank must be left after the filter;
        // otherwise the row says not available, although the feature was on.
        return DiveLogAIUtil.IsAIEnabled(dive) && tanks.Length > 0
            ? $"{DisplayText.Escape(tanks)} ({Get(DiveLogGtrUtil.IsSidemountDive(dive) ? "dive_details/sidemount" : "dive_details/single_tank")})"
            : Get("dive_details/not_available");
    }

    private static (string Label, string Value) Consumption(DiveLog dive, TankProfileData profile)
    {
        // This has to come first. Once it has passed, a null from ConsumptionInPsi can only mean
        // that more than one gas profile exists, which is what the gas switch text below relies
        // on.
        if (!HasConsumption(dive)) return ("dive_computer/sac", Get("dive_details/not_available"));
        return ("dive_details/sac_recorded", ConsumptionInPsi(dive, profile) is { } recorded
            ? DiveLogByteUtil.PressureText(recorded) + " " + ApplyUnitsColour(SettingDefinitions.FriendlyTankUnit(Settings.TankUnit) + "/min")
            : Get("dive_details/gas_switch_detected"));
    }

    /// <summary>
    /// A recorded average of 0 counts as no consumption, even with air integration and gas time
    /// remaining both on.
    /// </summary>
    private static bool HasConsumption(DiveLog dive) => DiveLogAIUtil.IsAIEnabled(dive) && DiveLogGtrUtil.GtrEnabled(dive) && dive.DiveLogFooter.AverageSacPSIPerMin > 0;
}
