using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeDivemode
{
    [XmlAttribute] public divemodeType? type { get; set; }
}
