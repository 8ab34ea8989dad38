namespace Corvane.LogBook.Uddf;

internal sealed class informationbeforediveType
{
    /// <summary>Links to the dive's buddies, its site, its deco model and its <see cref="baseCalculationType"/>.</summary>
    public IReadOnlyList<linkType> link { get; set; } = [];

    public string? divenumber { get; set; }
    public string? internaldivenumber { get; set; }
    public DateTime? datetime { get; set; }

    /// <summary>Kelvin.</summary>
    public float? airtemperature { get; set; }

    public surfaceintervalType? surfaceintervalbeforedive { get; set; }
    public informationbeforediveTypeEquipmentused? equipmentused { get; set; }
    [Literals(nameof(UDDFConversionDicts.UddfApparatusDict))] public string? apparatus { get; set; }
    [Literals(nameof(UDDFConversionDicts.UddfPlatformDict))] public string? platform { get; set; }

    /// <summary>Pascal.</summary>
    public float? surfacepressure { get; set; }
}
