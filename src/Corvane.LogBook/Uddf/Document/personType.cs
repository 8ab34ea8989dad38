namespace Corvane.LogBook.Uddf;

/// <summary>The diver whose dives these are.</summary>
internal sealed class personType : ID_TYPE
{
    public personalType? personal { get; set; }
    public equipmentType? equipment { get; set; }
}
