using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class @tablegeneration
{
    [XmlArrayItem("profile")] public IReadOnlyList<baseCalculationType> calculateprofile { get; set; } = [];
}
