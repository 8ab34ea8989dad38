using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The tanks of a dive, each with its gas, its size and its pressures.</summary>
internal static class UDDFTankDataExporter
{
    private const float LitresPerCubicMetre = 1000;

    /// <summary>
    /// The tanks up to the last one with a pressure, a size, or a gas that no tank before it has: each gas breathed was in a tank.
    /// </summary>
    public static IReadOnlyList<tankdataType> GetTankDataForDive(DiveLogDetails details, UDDFDiveGasesExporter gases)
    {
        var tanks = TankProfileSerializer.ConvertStringToTankProfileData(details.TankProfileData.Value)?.TankData ?? [];
        var sizes = GetSizes(details.TankSize.Value);
        var mixes = tanks.ConvertAll(tank => tank.GasProfile is { } profile ? new GasMix(profile.O2Percent, profile.HePercent) : default);
        var last = Enumerable.Range(0, tanks.Count).LastOrDefault(
            index => tanks[index].HasPressure || (mixes[index].IsSet && mixes.IndexOf(mixes[index]) == index),
            -1);
        var count = Math.Max(last + 1, sizes.Length);
        return [.. Enumerable.Range(0, count).Select(index => CreateTankData(tanks.ElementAtOrDefault(index), mixes.ElementAtOrDefault(index), sizes.ElementAtOrDefault(index), gases))];
    }

    private static tankdataType CreateTankData(DiveLogTankData? tank, GasMix gas, float? litres, UDDFDiveGasesExporter gases) => new()
    {
        link = gas.IsSet ? [new() { @ref = gases.GetMixId(gas) }] : [],
        tankvolume = litres / LitresPerCubicMetre,
        tankpressurebegin = ToPascal(tank?.StartPressurePSI) ?? 0,
        tankpressureend = ToPascal(tank?.EndPressurePSI),
    };

    /// <summary>
    /// Litres, as divers write them for one tank or for several: "12", "11.1, 7". Cubic feet are left out, as they say how much gas a
    /// tank holds, not how large it is.
    /// </summary>
    private static float?[] GetSizes(string? text)
    {
        if (string.IsNullOrWhiteSpace(text) || Settings.VolumeUnit != 0) return [];
        float?[] sizes = [.. text.WithPlainDigits().Split(", ").Select(UddfNumbers.ReadTyped)];
        return sizes.Any(litres => litres is not >= 0) ? [] : sizes;
    }

    private static float? ToPascal(string? psi)
        => UnitConverter.ConvertUserGasStringToValue(psi, out var pressure) && pressure is >= 0 and < int.MaxValue ? UnitConverter.PsiToPascal(pressure) : null;
}
