namespace Corvane.LogBook.Uddf;

internal sealed class geographyType
{
    public string? location { get; set; }
    public addressType? address { get; set; }

    // Decimal degrees, north and east positive.
    [Within(90)] public double? latitude { get; set; }
    [Within(180)] public double? longitude { get; set; }

    /// <summary>Hours east of Greenwich.</summary>
    public float? timezone { get; set; }
}
