namespace Corvane.LogBook.Uddf;

internal sealed class suitType : equipmentPieceType
{
    [Literals(nameof(UDDFConversionDicts.UddfDressDict))] public string? suittype { get; set; }
}
