using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeDecostop
{
    [XmlAttribute] public waypointTypeDecostopKind? kind { get; set; }

    /// <summary>Metres.</summary>
    [XmlAttribute] public float? decodepth { get; set; }

    /// <summary>Seconds.</summary>
    [XmlAttribute] public float? duration { get; set; }
}
