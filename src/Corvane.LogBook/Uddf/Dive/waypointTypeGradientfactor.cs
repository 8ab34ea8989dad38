using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeGradientfactor
{
    /// <summary>Percent.</summary>
    [XmlText] public float? Value { get; set; }
}
