namespace Corvane.Dives;

/// <summary>Which gas was in which tank. Dive computers don't record it, the files of other programs may tell.</summary>
public static class TankGases
{
    /// <summary>Psi, some 10 bar. A tank that nobody breathes loses less than that when it gets cold.</summary>
    private const int MostLostByCooling = 145;

    /// <summary>
    /// The gas of each tank, with its whole time and mean depth. Where no file tells it, it is the one during which the pressure of the
    /// tank fell most. The other tanks get the gases that are left, in the order in which these were breathed.
    /// </summary>
    /// <param name="gasProfiles">The gases breathed on the dive.</param>
    public static IReadOnlyList<DiveGasProfile?> Of(DiveLog dive, int tanks, IReadOnlyList<DiveLogSample> samples, IReadOnlyList<DiveGasProfile> gasProfiles)
    {
        var breathed = Breathed(gasProfiles);
        DiveGasProfile[] all = [.. breathed, .. NeverBreathed(dive, gasProfiles)];
        // Of a mix that a file tells there may be two: on the loop of a rebreather, and from its bailout.
        DiveGasProfile[][] possible = [.. Enumerable.Range(0, tanks)
            .Select(tank => dive.ToldTankGases?.ElementAtOrDefault(tank) is { } told ? [.. all.Where(gas => MixOf(gas) == told)] : breathed)];
        DiveGasProfile?[] found = [.. possible.Select((gases, tank) => gases.Length > 1 ? FindEmptying(dive, tank, samples, gases) : gases.FirstOrDefault())];
        for (var tank = 0; tank < tanks; tank++) found[tank] ??= possible[tank].Except(found).FirstOrDefault() ?? possible[tank].FirstOrDefault();
        return found;
    }

    /// <summary>The gases in the order in which they were breathed, each once, however often the diver came back to it.</summary>
    public static DiveGasProfile[] Breathed(IReadOnlyList<DiveGasProfile> gasProfiles) => [.. gasProfiles.GroupBy(KeyOf).Select(stretches => Join([.. stretches]))];

    /// <summary>Gases that the diver only carried. They come behind those breathed, and have neither time nor depth.</summary>
    public static IEnumerable<DiveGasProfile> NeverBreathed(DiveLog dive, IReadOnlyList<DiveGasProfile> gasProfiles)
    {
        if (!GasProfileRetriever.GasProfilesValidForDive(dive)) return [];
        var carried = dive.DiveLogHeader.OcGases().Where(gas => gas.IsSet).Concat((dive.ToldTankGases ?? []).OfType<GasMix>());
        return carried.Distinct().Except(gasProfiles.Select(MixOf)).Select((gas, index) => new DiveGasProfile
        {
            profileIndex = gasProfiles.Count + index,
            O2Percent = gas.O2Percent,
            HePercent = gas.HePercent,
            // Open circuit.
            CircuitMode = 1,
            AverageDepthInMeters = float.NaN,
        });
    }

    /// <summary>A rebreather's bailout may hold the gas of the loop, and is still another one: it is breathed at other times.</summary>
    public static bool AreSame(DiveGasProfile one, DiveGasProfile other) => KeyOf(one) == KeyOf(other);

    /// <summary>The gas during which the pressure of the tank fell most. None without a transmitter, or where the tank was hardly breathed.</summary>
    private static DiveGasProfile? FindEmptying(DiveLog dive, int tank, IReadOnlyList<DiveLogSample> samples, DiveGasProfile[] gases)
    {
        if (tank >= DiveLogTankDataAssembler.TanksWithTransmitter || !DiveLogTankPressureRetriever.AiDataIsValid(dive, samples, tank)) return null;
        var lost = gases.ToDictionary(gas => gas, _ => 0);
        var (breathed, held, isHeard) = (default(DiveGasProfile), 0, true);
        // From the end, since a tank holds at least what it shows later: behind a shut valve only the hose empties.
        for (var i = samples.Count - 1; i >= 0; i--)
        {
            var sample = samples[i];
            if (sample.RawBytes is not null) continue;
            // A sample's gas is breathed until the next one. What was lost while the gas changed may be of either.
            var gas = Array.Find(gases, gas => !GasProfileRetriever.SampleGasIsDifferentThanPrevious(gas, sample));
            breathed = isHeard || gas == breathed ? gas : null;
            var sent = sample.Transmitter(tank);
            isHeard = sent is { IsValid: true, Pressure: > 0 } && sent.Pressure >= held;
            if (!isHeard) continue;
            if (breathed is not null && held > 0) lost[breathed] += sent.Pressure - held;
            held = sent.Pressure;
        }

        return lost.MaxBy(gas => gas.Value) is { Value: > MostLostByCooling } most ? most.Key : null;
    }

    private static (GasMix Mix, int Circuit) KeyOf(DiveGasProfile gas) => (MixOf(gas), gas.CircuitMode);

    private static GasMix MixOf(DiveGasProfile gas) => new(gas.O2Percent, gas.HePercent);

    /// <summary>One stretch as long as all of them together.</summary>
    private static DiveGasProfile Join(DiveGasProfile[] stretches)
    {
        if (stretches is [var only]) return only;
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
