using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class informationafterdiveType
{
    /// <summary>Kelvin.</summary>
    public float? lowesttemperature { get; set; }

    /// <summary>Metres.</summary>
    public float? greatestdepth { get; set; }

    public string? visibility { get; set; }
    [Literals(nameof(UDDFConversionDicts.UddfMalfunctionsDict))] public string? equipmentmalfunction { get; set; }
    [Literals(nameof(UDDFConversionDicts.UddfProblemsDict))] public string? problems { get; set; }
    [Literals(nameof(UDDFConversionDicts.UddfThermalComfortDict))] public string? thermalcomfort { get; set; }
    [Literals(nameof(UDDFConversionDicts.UddfWorkloadDict))] public string? workload { get; set; }

    /// <summary>Seconds.</summary>
    public float? desaturationtime { get; set; }

    /// <inheritdoc cref="equipmentPieceType.notes"/>
    [XmlArrayItem("para", typeof(string)), XmlArrayItem("link", typeof(linkType))] public IReadOnlyList<object> notes { get; set; } = [];

    public observationsType? anysymptoms { get; set; }

    /// <summary>Seconds.</summary>
    public float? diveduration { get; set; }

    public observationsType? observations { get; set; }

    /// <summary>Metres.</summary>
    public float? averagedepth { get; set; }

    /// <summary>Later versions of the format have it in <see cref="informationbeforediveType"/>.</summary>
    public informationbeforediveTypeEquipmentused? equipmentused { get; set; }
}
