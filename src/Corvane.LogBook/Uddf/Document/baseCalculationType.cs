namespace Corvane.LogBook.Uddf;

/// <summary>What a dive computer calculated with.</summary>
internal sealed class baseCalculationType : ID_TYPE
{
    /// <summary>Density of the water, kg/m³.</summary>
    public float? density { get; set; }

    public string? decomodel { get; set; }
}
