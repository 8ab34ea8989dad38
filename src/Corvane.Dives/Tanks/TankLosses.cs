namespace Corvane.Dives;

/// <summary>What a tank lost while each gas was breathed, in psi.</summary>
internal sealed class TankLosses
{
    private readonly Dictionary<DiveGasProfile, int> _during = [];

    public int GoingDown { get; private set; }

    /// <summary>Whether the tank has a transmitter that sent a pressure.</summary>
    public bool IsHeard { get; private set; }

    public static TankLosses Of(DiveLog dive, int tank, IReadOnlyList<DiveLogSample> samples, DiveGasProfile[] gases)
    {
        var losses = new TankLosses();
        if (tank >= DiveLogTankDataAssembler.TanksWithTransmitter || !DiveLogTankPressureRetriever.AiDataIsValid(dive, samples, tank)) return losses;
        var (breathed, held, depth, isHeard) = (default(DiveGasProfile), 0, 0f, true);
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
            if (breathed is not null && held > 0) losses.Add(breathed, sent.Pressure - held, isGoingDown: sample.Depth < depth);
            (held, depth, losses.IsHeard) = (sent.Pressure, sample.Depth, true);
        }

        return losses;
    }

    public int During(DiveGasProfile gas) => _during.GetValueOrDefault(gas);

    private void Add(DiveGasProfile gas, int psi, bool isGoingDown)
    {
        _during[gas] = During(gas) + psi;
        if (isGoingDown) GoingDown += psi;
    }
}
