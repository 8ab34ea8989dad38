using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal class equipmentPieceType : namedType
{
    public manufacturerType? manufacturer { get; set; }
    public string? model { get; set; }
    public string? serialnumber { get; set; }

    /// <summary>Texts, and <see cref="linkType"/>s between them.</summary>
    [XmlArrayItem("para", typeof(string)), XmlArrayItem("link", typeof(linkType))] public IReadOnlyList<object> notes { get; set; } = [];
}
