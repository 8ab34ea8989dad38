namespace Corvane.Dives;

/// <summary>Which gas was in which tank. A dive computer doesn't know, the files of other programs may tell.</summary>
public static class TankGases
{
    /// <summary>
    /// The gas of a tank, with its whole time and mean depth. Where no file tells it, the tanks get the gases in the order in which
    /// these were breathed.
    /// </summary>
    /// <param name="gasProfiles">The gases breathed on the dive.</param>
    public static DiveGasProfile? Of(DiveLog dive, int tank, IReadOnlyList<DiveGasProfile> gasProfiles)
    {
        if (dive.ToldTankGases?.ElementAtOrDefault(tank) is not { } told) return gasProfiles.ElementAtOrDefault(tank) ?? gasProfiles.ElementAtOrDefault(0);
        DiveGasProfile[] stretches = [.. gasProfiles.Concat(NeverBreathed(dive, gasProfiles)).Where(gas => MixOf(gas) == told)];
        return stretches.Length < 2 ? stretches.ElementAtOrDefault(0) : Join(stretches);
    }

    /// <summary>Gases that the diver only carried. They come behind those breathed, and have neither time nor depth.</summary>
    public static IEnumerable<DiveGasProfile> NeverBreathed(DiveLog dive, IReadOnlyList<DiveGasProfile> gasProfiles)
    {
        if (!GasProfileRetriever.GasProfilesValidForDive(dive)) return [];
        return (dive.ToldTankGases ?? []).OfType<GasMix>().Distinct().Except(gasProfiles.Select(MixOf)).Select((gas, index) => new DiveGasProfile
        {
            profileIndex = gasProfiles.Count + index,
            O2Percent = gas.O2Percent,
            HePercent = gas.HePercent,
            // Open circuit.
            CircuitMode = 1,
            AverageDepthInMeters = float.NaN,
        });
    }

    private static GasMix MixOf(DiveGasProfile gas) => new(gas.O2Percent, gas.HePercent);

    /// <summary>One stretch as long as all of them together.</summary>
    private static DiveGasProfile Join(DiveGasProfile[] stretches)
    {
        var (first, seconds, sum) = (stretches[0], 0f, 0f);
        foreach (var gas in stretches)
        {
            // A gas that was breathed only at the surface has no end and no depth.
            if (gas.EndTimeInSeconds - gas.StartTimeInSeconds is not (> 0 and var time) || float.IsNaN(gas.AverageDepthInMeters)) continue;
            seconds += time;
            sum += gas.AverageDepthInMeters * time;
        }

        return new()
        {
            profileIndex = first.profileIndex,
            O2Percent = first.O2Percent,
            HePercent = first.HePercent,
            CircuitMode = first.CircuitMode,
            CircuitSwitchType = first.CircuitSwitchType,
            StartTimeInSeconds = first.StartTimeInSeconds,
            EndTimeInSeconds = first.StartTimeInSeconds + seconds,
            AverageDepthInMeters = sum / seconds,
        };
    }
}
