using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using static Corvane.Foundation.LocalizeHelper;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Details;

/// <summary>One tank of a dive: what it shows, and how the diver corrects it. Pressures are stored in psi whatever the diver's unit.</summary>
/// <param name="index">Position among the open-circuit tanks, or among the two high-pressure tanks of a rebreather.</param>
public sealed class TankView(DiveLog dive, TankProfileData profile, int index, bool isRebreatherTank)
{
    public int Index { get; } = index;
    public bool IsRebreatherTank { get; } = isRebreatherTank;

    public string Title
    {
        get
        {
            if (IsRebreatherTank) return Get(Index == 0 ? CcrTankLabels.DiluentPressureName : CcrTankLabels.O2PressureName);
            var title = Format("dive_details/f_tank_0", Index + 1);
            return Tank.DiveTransmitter is { IsOn: true } transmitter ? $"{title} ({transmitter.Name})" : title;
        }
    }

    /// <summary>Empty where nobody has recorded whether there was one.</summary>
    public string Transmitter => Tank.DiveTransmitter is { IsOn: true } transmitter
        ? DiveLogByteUtil.GetDisplayableTankTitle(transmitter)
        : ToldValues.HasSettings(dive) ? Get("common/none") : "";

    public string StartPressure => Pressure(Tank.StartPressurePSI);

    public string EndPressure => Pressure(Tank.EndPressurePSI);

    public string PressureUsed
    {
        get
        {
            var (start, end) = (Value(Tank.StartPressurePSI), Value(Tank.EndPressurePSI));
            return end >= 0 && start >= end ? Number(UnitConverter.PreciseRound(start - end, 2)) + " " + ApplyUnitsColour(PressureUnit) : NotApplicable;
        }
    }

    /// <summary>The gases of the dive, of which the tank held one.</summary>
    public IReadOnlyList<string> Gases => [.. AllGases.Select(gas =>
        $"{DiveLogModeUtils.GetCircuitModeName(dive, gas.CircuitMode, gas.CircuitSwitchType)} {gas.O2Percent}/{gas.HePercent}" + Times(gas))];

    public int GasIndex => Tank.GasProfile is { } own ? Array.FindIndex(AllGases, gas => TankGases.AreSame(gas, own)) : -1;

    public string AverageDepth
    {
        get
        {
            if (MeanDepth is not { } metres) return NotApplicable;
            var depth = UnitConverter.ConvertDepth(metres, (int)SettingDefinitions.LengthUnits.Metric, (int)Settings.LengthUnit);
            return depth.ToString("0.0", CultureInfo.CurrentCulture) + " " + ApplyUnitsColour(SettingDefinitions.FriendlyLengthUnit(Settings.LengthUnit));
        }
    }

    public string Consumption
    {
        get
        {
            if (MeanDepth is null || string.IsNullOrEmpty(Tank.StartPressurePSI) || string.IsNullOrEmpty(Tank.EndPressurePSI)) return NotApplicable;
            var consumption = GasUtil.CalculateSacValueFromTankData(Tank);
            return consumption >= 0 && float.IsFinite(consumption)
                ? Number(UnitConverter.PreciseRound(consumption, 2)) + " " + ApplyUnitsColour(SettingDefinitions.FriendlyTankUnit(Settings.TankUnit) + "/min")
                : NotApplicable;
        }
    }

    public static string PressureUnit => SettingDefinitions.FriendlyTankUnit(Settings.TankUnit);

    private static string NotApplicable => Get("dive_computer/not_applicable_abbreviation");

    private DiveGasProfile[] AllGases => [.. TankGases.Breathed(profile.GasProfiles), .. TankGases.NeverBreathed(dive, profile.GasProfiles)];

    /// <summary>In metres. None for a gas that was never breathed.</summary>
    private float? MeanDepth => DiveLogDepthUtil.IsUnitKnown(dive) && Tank.GasProfile is { AverageDepthInMeters: var metres } && !float.IsNaN(metres) ? metres : null;

    private DiveLogTankData Tank => (IsRebreatherTank ? profile.CcrTankData : profile.TankData)[Index];

    public static TankProfileData? ReadProfile(DiveLog dive) => TankProfileSerializer.ConvertStringToTankProfileData(dive.DiveLogDetails.TankProfileData?.Value);

    /// <summary>The tanks that have a pressure, and those in <paramref name="kept"/>, which are shown even without one.</summary>
    public static IReadOnlyList<TankView> Of(DiveLog dive, TankProfileData profile, IReadOnlyCollection<(int Index, bool IsRebreatherTank)> kept)
    {
        if (!GasProfileRetriever.GasProfilesValidForDive(dive)) return [];
        var openCircuit = Enumerable.Range(0, profile.TankData.Count).Where(index => profile.TankData[index].HasPressure || kept.Contains((index, false)));
        var rebreather = dive.DiveLogHeader.Oem == DiveLogHeader.OEM_IQSUB
            ? Enumerable.Range(0, profile.CcrTankData.Count).Where(index => profile.CcrTankData[index].HasPressure || kept.Contains((index, true)))
            : [];
        return
        [
            .. openCircuit.Select(index => new TankView(dive, profile, index, isRebreatherTank: false)),
            .. rebreather.Select(index => new TankView(dive, profile, index, isRebreatherTank: true)),
        ];
    }

    /// <summary>This tank as the dive's details have it now. None if they tell of no tanks.</summary>
    public TankView? Of(DiveLog dive) => ReadProfile(dive) is { } now ? new(dive, now, Index, IsRebreatherTank) : null;

    /// <summary>A term that says why a typed pressure cannot be stored; empty when it can, or clears the stored one.</summary>
    public static string FindFault(string typed) => ToStoredPressure(typed) is null ? "dive_details/no_pressure" : "";

    /// <summary>Stores a typed pressure, and clears it for an empty text. Answers whether that changed anything.</summary>
    public bool SetPressure(ILocalCache cache, bool isStart, string typed) => Change(cache, (details, tank) =>
    {
        if (ToStoredPressure(typed) is not { } psi || psi == ((isStart ? tank.StartPressurePSI : tank.EndPressurePSI) ?? "")) return false;
        if (isStart) (tank.StartPressurePSI, tank.StartEdited) = (psi, TankEdits.Next(tank.StartEdited));
        else (tank.EndPressurePSI, tank.EndEdited) = (psi, TankEdits.Next(tank.EndEdited));

        if (IsRebreatherTank) return true;
        if (isStart) OldDiveLogDetailsGasTemporaryLifetimeSupport.UpdateOldStartPressureForTankIndex(details, psi, Index);
        else OldDiveLogDetailsGasTemporaryLifetimeSupport.UpdateOldEndPressureForTankIndex(details, psi, Index);
        return true;
    });

    public void SetGas(ILocalCache cache, int gasIndex) => Change(cache, (_, tank) =>
    {
        if (gasIndex == GasIndex || AllGases.ElementAtOrDefault(gasIndex) is not { } gas) return false;
        (tank.GasProfile, tank.GasEdited) = (gas, TankEdits.Next(tank.GasEdited));
        return true;
    });

    private string Times(DiveGasProfile gas)
    {
        var stretches = profile.GasProfiles.Where(stretch => TankGases.AreSame(stretch, gas)).Select(stretch => $"{Time(stretch.StartTimeInSeconds)} - {Time(stretch.EndTimeInSeconds)}");
        return string.Join(", ", stretches) is { Length: > 0 } times ? $" ({times})" : "";
    }

    private static string Time(float seconds) => UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(seconds);

    private static float Value(string? stored) => GasUtil.ConvertPSIPressureStringToSettingsUnit(stored);

    private static string Pressure(string? stored) => Value(stored) is >= 0 and var pressure ? Number(UnitConverter.PreciseRound(pressure, 2)) : "";

    private static string Number(float number) => number.ToString(CultureInfo.CurrentCulture);

    /// <summary>Answers none for a text that is no pressure. A whole number of psi stays as it was typed.</summary>
    private static string? ToStoredPressure(string typed) => string.IsNullOrWhiteSpace(typed)
        ? ""
        : TypedNumber.Read(typed) is { } pressure
            ? UnitConverter.ConvertTankUnitsToPSIFromSource(pressure, Settings.TankUnit).ToString(CultureInfo.InvariantCulture)
            : null;

    /// <summary>Changes the profile that is stored now, which another edit may have changed since this one was shown.</summary>
    private bool Change(ILocalCache cache, Func<DiveLogDetails, DiveLogTankData, bool> change)
    {
        if (cache.GetDiveToEdit(DiveLogSerialNumberUtil.GetDiveID(dive)) is not { DiveLogDetails: { } details } || TankEdits.Read(details.TankProfileData) is not { } stored) return false;
        var tanks = IsRebreatherTank ? stored.CcrTankData : stored.TankData;
        if (Index >= tanks.Count || !change(details, tanks[Index]) || TankProfileSerializer.ConvertTankProfileToString(stored) is not { } text) return false;
        details.TankProfileData.Value = text;
        details.TankProfileData.UpdateTimestamp();
        cache.UpdateDiveLogDetails(details);
        return true;
    }
}
