using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>One tank of a dive.</summary>
internal sealed class tankdataType
{
    [XmlAttribute] public string? id { get; set; }

    /// <summary>Links to the gas, and to the tank in the diver's equipment.</summary>
    public IReadOnlyList<linkType> link { get; set; } = [];

    /// <summary>Cubic metres.</summary>
    public float? tankvolume { get; set; }

    // Pascal.
    public float? tankpressurebegin { get; set; }
    public float? tankpressureend { get; set; }
}
