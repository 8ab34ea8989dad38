using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>A breathing gas, with its parts as fractions of 1.</summary>
[Compulsory(nameof(mixType.id))]
internal sealed class mixType : namedType
{
    public float? o2 { get; set; }
    public float? n2 { get; set; }
    public float? he { get; set; }

    /// <summary>Pascal.</summary>
    public float? maximumpo2 { get; set; }

    public GasMix ToGasMix() => new((o2 ?? 0).ToIntPercent(), (he ?? 0).ToIntPercent());
}
