namespace Corvane.LogBook.Uddf;

[Compulsory(nameof(rebreatherType.o2sensor), Times = 3)]
internal sealed class rebreatherType : equipmentPieceType
{
    public IReadOnlyList<equipmentPieceType> o2sensor { get; set; } = [];
}
