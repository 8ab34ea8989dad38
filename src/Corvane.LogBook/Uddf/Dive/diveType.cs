using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

[Compulsory(nameof(informationafterdive))]
internal sealed class diveType : ID_TYPE
{
    public applicationdataType? applicationdata { get; set; }
    public informationbeforediveType? informationbeforedive { get; set; }
    public IReadOnlyList<tankdataType> tankdata { get; set; } = [];
    [XmlArrayItem("waypoint")] public IReadOnlyList<waypointType> samples { get; set; } = [];
    public informationafterdiveType? informationafterdive { get; set; }
}
