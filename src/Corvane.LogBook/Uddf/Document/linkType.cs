using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>Names another element by its id.</summary>
[Compulsory(nameof(linkType.@ref))]
internal sealed class linkType
{
    [XmlAttribute] public string? @ref { get; set; }
}
