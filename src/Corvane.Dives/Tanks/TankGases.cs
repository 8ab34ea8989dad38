namespace Corvane.Dives;

/// <summary>Which gas was in which tank. Dive computers don't record it, but the pressures tell, and the files of other programs may.</summary>
public static class TankGases
{
    /// <summary>Psi, some 18 bar: a full tank loses them on the way from air of 30 °C into water of 6 °C.</summary>
    private const int MostLostByCooling = 265;

    /// <summary>Psi, some 8 bar.</summary>
    private const int LeastForLoop = 116;

    private static readonly GasMix Oxygen = new(100, 0);

    /// <summary>
    /// The gas of each tank, with its whole time and mean depth:
    /// A tank that was emptied on open circuit holds what was breathed then.
    /// Those that were emptied on the loop of a rebreather hold its diluent and its oxygen.
    /// One that only got cold holds the next open-circuit gas, and one without a transmitter the next that was breathed.
    /// Where a file or the name of the transmitter tells the mix, it is a gas with that.
    /// </summary>
    /// <param name="gasProfiles">The gases breathed on the dive.</param>
    public static IReadOnlyList<DiveGasProfile?> Of(DiveLog dive, int tanks, IReadOnlyList<DiveLogSample> samples, IReadOnlyList<DiveGasProfile> gasProfiles)
    {
        var breathed = Breathed(gasProfiles);
        DiveGasProfile[] all = [.. breathed, .. NeverBreathed(dive, gasProfiles)];
        TankLosses[] lost = [.. Enumerable.Range(0, tanks).Select(tank => TankLosses.Of(dive, tank, samples, breathed))];
        DiveGasProfile?[] emptiedOn = [.. lost.Select(own => breathed.Where(gas => Weigh(own, gas) > MostLostByCooling).MaxBy(gas => Weigh(own, gas)))];
        FindSecondOfLoop();
        var found = new DiveGasProfile?[tanks];
        // Diluent fills the loop on the way down, while oxygen is added all the time.
        foreach (var tank in Enumerable.Range(0, tanks).OrderByDescending(tank => emptiedOn[tank] is null ? -1 : lost[tank].GoingDown))
        {
            var told = ToldMix(dive, tank);
            var possible = Array.FindAll(all, gas => MixOf(gas) == told);
            if (possible.Length == 0) possible = lost[tank].IsHeard ? all : breathed;
            var fitting = Array.FindAll(possible, gas => emptiedOn[tank] switch
            {
                null => IsOpen(dive, gas) || !lost[tank].IsHeard,
                var own when IsOpen(dive, own) => gas == own,
                _ => !IsOpen(dive, gas),
            });
            found[tank] = Array.Find(fitting, gas => !found.Contains(gas)) ?? fitting.FirstOrDefault() ?? possible.FirstOrDefault();
        }

        return found;

        // A loop is fed from two tanks, and may need little of one. What a third tank lost meanwhile, the cold has taken from all.
        void FindSecondOfLoop()
        {
            if (all.Count(gas => !IsOpen(dive, gas)) < 2 || emptiedOn.Where(gas => gas is not null && !IsOpen(dive, gas)).ToArray() is not [var loop]) return;
            int[] others = [.. Enumerable.Range(0, tanks).Where(tank => emptiedOn[tank] != loop).OrderByDescending(tank => lost[tank].During(loop!))];
            if (others is not [var second, .. var rest] || emptiedOn[second] is not null) return;
            if (lost[second].During(loop!) - rest.Select(tank => lost[tank].During(loop!)).FirstOrDefault() > LeastForLoop) emptiedOn[second] = loop;
        }

        // All tanks get cold at once. So a loss counts the more, the less the others lost meanwhile.
        double Weigh(TankLosses own, DiveGasProfile gas) => own.During(gas) is > 0 and var loss
            ? loss * (loss / lost.Where(tank => tank.IsHeard).Average(tank => tank.During(gas)))
            : 0;
    }

    /// <summary>The gases in the order in which they were breathed, each once, however often the diver came back to it.</summary>
    public static DiveGasProfile[] Breathed(IReadOnlyList<DiveGasProfile> gasProfiles) => [.. gasProfiles.GroupBy(KeyOf).Select(stretches => Join([.. stretches]))];

    /// <summary>
    /// Gases that the diver only carried, and the oxygen of a rebreather. They come behind those breathed, and have neither time nor depth.
    /// </summary>
    public static IEnumerable<DiveGasProfile> NeverBreathed(DiveLog dive, IReadOnlyList<DiveGasProfile> gasProfiles)
    {
        if (!GasProfileRetriever.GasProfilesValidForDive(dive)) return [];
        var carried = dive.DiveLogHeader.OcGases().Where(gas => gas.IsSet).Concat((dive.ToldTankGases ?? []).OfType<GasMix>()).Select(mix => (Mix: mix, IsOpen: true));
        // A semi-closed rebreather has none.
        if (gasProfiles.Any(gas => !IsOpen(dive, gas) && gas.CircuitSwitchType == 0)) carried = carried.Prepend((Mix: Oxygen, IsOpen: false));
        return carried.Distinct().Except(gasProfiles.Select(gas => (Mix: MixOf(gas), IsOpen: IsOpen(dive, gas)))).Select((gas, index) => new DiveGasProfile
        {
            profileIndex = gasProfiles.Count + index,
            O2Percent = gas.Mix.O2Percent,
            HePercent = gas.Mix.HePercent,
            CircuitMode = gas.IsOpen ? 1 : 0,
            AverageDepthInMeters = float.NaN,
        });
    }

    /// <summary>A rebreather's bailout may hold the gas of the loop, and is still another one: it is breathed at other times.</summary>
    public static bool AreSame(DiveGasProfile one, DiveGasProfile other) => KeyOf(one) == KeyOf(other);

    /// <summary>From a file, or from the name that the diver has given the transmitter.</summary>
    private static GasMix? ToldMix(DiveLog dive, int tank) => dive.ToldTankGases?.ElementAtOrDefault(tank)
        ?? (TankTransmitterProfileRetriever.GetTransmitterProfileForDive(dive).ElementAtOrDefault(tank) is { IsOn: true } transmitter && transmitter.Name.Trim('\0', ' ') == "O2" ? Oxygen : null);

    private static bool IsOpen(DiveLog dive, DiveGasProfile gas) => DiveLogModeUtils.IsOpenCircuit(dive, gas.CircuitMode, gas.CircuitSwitchType);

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
