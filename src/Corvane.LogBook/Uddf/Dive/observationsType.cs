using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class observationsType
{
    /// <inheritdoc cref="equipmentPieceType.notes"/>
    [XmlArrayItem("para", typeof(string)), XmlArrayItem("link", typeof(linkType))] public IReadOnlyList<object> notes { get; set; } = [];
}
