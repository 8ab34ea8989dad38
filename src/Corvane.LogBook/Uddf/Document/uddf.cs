using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// A UDDF document. This class and those beside it are the format's elements: their properties bear the names of what
/// stands in them, in the order in which that is written.
/// </summary>
[Compulsory(nameof(uddf.decomodel))]
internal sealed class @uddf
{
    [XmlAttribute] public string? version { get; set; }
    public generator? generator { get; set; }
    public diver? diver { get; set; }
    public divesite? divesite { get; set; }
    [XmlArrayItem("mix")] public IReadOnlyList<mixType> gasdefinitions { get; set; } = [];
    public uddfDecomodel? decomodel { get; set; }
    [XmlArrayItem("repetitiongroup")] public IReadOnlyList<repetitiongroupType> profiledata { get; set; } = [];
    public tablegeneration? tablegeneration { get; set; }
}
