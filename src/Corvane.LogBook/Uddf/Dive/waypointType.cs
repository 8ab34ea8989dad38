namespace Corvane.LogBook.Uddf;

/// <summary>A moment of the dive. A value that has not changed since the moment before may be missing.</summary>
internal sealed class waypointType
{
    [ForSamples] public IReadOnlyList<waypointTypeBatterychargecondition> batterychargecondition { get; set; } = [];

    /// <summary>Percent.</summary>
    public float? cns { get; set; }

    public IReadOnlyList<waypointTypeDecostop> decostop { get; set; } = [];

    /// <summary>Bar.</summary>
    [ForSamples] public float? calculatedpo2 { get; set; }

    /// <summary>Bar, of each sensor in a rebreather.</summary>
    [ForSamples] public IReadOnlyList<float> measuredpo2 { get; set; } = [];

    /// <summary>What <see cref="measuredpo2"/> is called from version 3.3 on.</summary>
    [ForSamples] public IReadOnlyList<float> ppo2 { get; set; } = [];

    /// <summary>Bar: what the rebreather was to keep to.</summary>
    [ForSamples] public float? setpo2 { get; set; }

    /// <summary>Metres.</summary>
    public float? depth { get; set; }

    /// <summary>Seconds since the dive began.</summary>
    public float? divetime { get; set; }

    /// <summary>Link to the gas that is breathed from here on.</summary>
    public linkType? switchmix { get; set; }

    [ForSamples] public IReadOnlyList<waypointTypeTankpressure> tankpressure { get; set; } = [];

    /// <summary>Kelvin.</summary>
    [ForSamples] public float? temperature { get; set; }

    public waypointTypeDivemode? divemode { get; set; }
    public waypointTypeGradientfactor? gradientfactor { get; set; }

    /// <summary>Seconds.</summary>
    [ForSamples] public float? nodecotime { get; set; }

    /// <summary>Seconds. The format lacks it, but some programs write it.</summary>
    [ForSamples] public float? timetosurface { get; set; }
}
