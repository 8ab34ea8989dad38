namespace Corvane.LogBook.Uddf;

internal sealed class informationbeforediveTypeEquipmentused
{
    /// <summary>Kilograms.</summary>
    public float? leadquantity { get; set; }

    public IReadOnlyList<linkType> link { get; set; } = [];
}
