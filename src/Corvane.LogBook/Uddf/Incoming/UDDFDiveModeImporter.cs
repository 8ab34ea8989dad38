using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The mode of a dive. Files of this application tell more in the observations than the format has words for.</summary>
internal static class UDDFDiveModeImporter
{
    public static int GetMode(ReferencedUDDFDiveData dive) => GetObservation(dive, UDDFNoteKeys.UDDFCorvaneDiveModeKey) ?? dive.DiveMode switch
    {
        divemodeType.apnea or divemodeType.apnoe => DiveLogModeUtils.MODE_FREEDIVE,
        divemodeType.closedcircuit => DiveLogModeUtils.MODE_CC_BO_1,
        divemodeType.semiclosedcircuit => DiveLogModeUtils.MODE_SC_BO,
        _ => DiveLogModeUtils.MODE_OC_REC,
    };

    /// <summary>Taken from this application's note, else from the gases of the tanks.</summary>
    public static int GetOCRecSubMode(ReferencedUDDFDiveData dive)
        => GetObservation(dive, UDDFNoteKeys.UDDFCorvaneOCRecSubModeKey) ?? GetSubModeOfGases(dive) ?? DiveLogModeUtils.OC_REC_SUBMODE_AIR;

    /// <summary>The mode to show, which depends on the circuits that were really breathed from.</summary>
    public static int GetDisplayMode(ReferencedUDDFDiveData dive)
    {
        if (dive.WayPoints.Count < 2) return dive.Mode;
        var circuits = dive.WayPoints.Select(point => point.divemode?.type).OfType<divemodeType>().DefaultIfEmpty(divemodeType.opencircuit).Distinct();
        return DiveLogModeUtils.GetDisplayMode(dive.Mode, [.. circuits.Select(GetDiveModeAsCircuitModeValues)
            .Select(circuit => new DiveLogSample { CircuitMode = circuit.CircuitMode, CircuitSwitchType = circuit.CircuitSwitchType })]);
    }

    /// <summary>A sample's circuit: 1 is open, and the second number is 1 when the loop is semi-closed.</summary>
    public static (int CircuitMode, int CircuitSwitchType) GetDiveModeAsCircuitModeValues(divemodeType mode) => mode switch
    {
        divemodeType.closedcircuit => (0, 0),
        divemodeType.semiclosedcircuit => (0, 1),
        _ => (1, 0),
    };

    private static int? GetObservation(ReferencedUDDFDiveData dive, string key)
    {
        foreach (var note in dive.After.observations?.notes.OfType<string>() ?? [])
        {
            var value = note.IndexOf(key, StringComparison.Ordinal) + key.Length;
            if (value < key.Length) continue;
            var digits = note.AsSpan(value);
            var end = digits.IndexOfAnyExceptInRange('0', '9');
            return int.TryParse(end < 0 ? digits : digits[..end], NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : null;
        }

        return null;
    }

    /// <summary>One tank of air makes it a dive on air; else the last tank with a known gas decides.</summary>
    private static int? GetSubModeOfGases(ReferencedUDDFDiveData dive)
    {
        int? subMode = null;
        foreach (var tank in dive.Dive.tankdata)
        {
            if (tank.link is not [{ @ref: { } id }, ..] || !dive.GasMixes.TryGetValue(id, out var mix)) continue;
            subMode = GetSubMode(mix) ?? subMode;
            if (subMode == DiveLogModeUtils.OC_REC_SUBMODE_AIR) break;
        }

        return subMode;
    }

    private static int? GetSubMode(mixType mix) => (mix.o2 ?? 0, mix.n2 ?? 0, mix.he ?? 0) switch
    {
        var (o2, _, _) when o2.ToIntPercent() == 21 => DiveLogModeUtils.OC_REC_SUBMODE_AIR,
        var (o2, _, _) when o2 is > 0.21f and < 0.4f => DiveLogModeUtils.OC_REC_SUBMODE_NITROX,
        ( > 0, > 0, > 0) => DiveLogModeUtils.OC_REC_SUBMODE_GAS_NX,
        _ when mix.id!.Contains("air", StringComparison.Ordinal) => DiveLogModeUtils.OC_REC_SUBMODE_AIR,
        _ when mix.id.Contains("nitrox", StringComparison.Ordinal) => DiveLogModeUtils.OC_REC_SUBMODE_NITROX,
        _ when mix.id.Contains("nx", StringComparison.Ordinal) => DiveLogModeUtils.OC_REC_SUBMODE_GAS_NX,
        _ => null,
    };
}
