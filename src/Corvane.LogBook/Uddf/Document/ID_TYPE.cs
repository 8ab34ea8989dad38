using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>An element that others refer to by its id.</summary>
internal class ID_TYPE
{
    [XmlAttribute] public string? id { get; set; }
}
