using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeTankpressure
{
    /// <summary>The tank or its entry among the dive's.</summary>
    [XmlAttribute] public string? @ref { get; set; }

    /// <summary>Pascal.</summary>
    [XmlText] public float? Value { get; set; }
}
