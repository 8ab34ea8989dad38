namespace Corvane.LogBook.Uddf;

internal sealed class equipmentType
{
    public IReadOnlyList<equipmentPieceType> divecomputer { get; set; } = [];
    public IReadOnlyList<rebreatherType> rebreather { get; set; } = [];
    public IReadOnlyList<suitType> suit { get; set; } = [];
    public IReadOnlyList<equipmentPieceType> tank { get; set; } = [];
}
