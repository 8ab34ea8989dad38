using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeTankpressure
{
    /// <summary>Id of the tank, either in the diver's equipment or in <see cref="diveType.tankdata"/>.</summary>
    [XmlAttribute] public string? @ref { get; set; }

    /// <summary>Pascal.</summary>
    [XmlText] public float? Value { get; set; }
}
