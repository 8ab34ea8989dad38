using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>What a diver breathes: a gas from a cylinder, or a loop that holds an oxygen pressure over a diluent. Pressures in bar.</summary>
internal readonly record struct Breath(GasMix Gas, double LoopOxygen = 0)
{
    private const double WaterVapour = 0.0627;

    public double Oxygen(double ambient) => LoopOxygen > 0 ? Math.Min(LoopOxygen, ambient) : ambient * Gas.O2Percent / 100;

    /// <summary>Pressures of the inert gases in the lungs.</summary>
    public (double Nitrogen, double Helium) Inert(double ambient)
    {
        var dry = ambient - WaterVapour;
        var inert = LoopOxygen > 0 ? Math.Max(0, dry - LoopOxygen) : dry * (100 - Gas.O2Percent) / 100;
        var helium = Gas.HePercent == 0 ? 0 : inert * Gas.HePercent / (100 - Gas.O2Percent);
        return (inert - helium, helium);
    }
}
