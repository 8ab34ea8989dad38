namespace Corvane.LogBook.Uddf;

/// <summary>How far one sees there, in metres.</summary>
internal sealed class sitedataType
{
    public float? minimumvisibility { get; set; }
    public float? averagevisibility { get; set; }
    public float? maximumvisibility { get; set; }
}
