using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeBatterychargecondition
{
    [XmlAttribute] public string? deviceref { get; set; }

    /// <summary>Volts.</summary>
    [XmlText] public float? Value { get; set; }
}
