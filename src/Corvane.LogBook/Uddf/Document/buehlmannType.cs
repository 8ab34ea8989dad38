namespace Corvane.LogBook.Uddf;

/// <summary>Gradient factors in percent.</summary>
internal sealed class buehlmannType : ID_TYPE
{
    public float? gradientfactorhigh { get; set; }
    public float? gradientfactorlow { get; set; }
}
