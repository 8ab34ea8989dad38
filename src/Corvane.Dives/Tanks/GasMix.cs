using System.Globalization;

namespace Corvane.Dives;

/// <summary>A breathing gas in percent; what is neither oxygen nor helium is nitrogen.</summary>
public readonly record struct GasMix(int O2Percent, int HePercent)
{
    /// <summary>Whether the dive computer's gas table holds a gas here and no empty slot.</summary>
    public bool IsSet => O2Percent > 0 || HePercent > 0;

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{O2Percent:00}/{HePercent:00}");
}
