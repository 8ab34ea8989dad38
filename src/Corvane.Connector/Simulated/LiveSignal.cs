namespace Corvane.Connector;

/// <summary>The strength of a simulated device's signal, which wavers as people move about.</summary>
internal static class LiveSignal
{
    /// <param name="mean">In dBm.</param>
    public static int Of(int mean) => mean + (int)Math.Round(4 * Math.Sin(MachinePorts.Clock.GetUtcNow().ToUnixTimeMilliseconds() / 2_500.0 + mean));
}
