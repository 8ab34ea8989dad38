using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

internal sealed class waypointTypeGradientfactor
{
    /// <summary>Percent, in some files a fraction: <see cref="ReferencedUDDFDiveData.GradientFactorOf"/> is the one to use.</summary>
    [XmlText] public float? Value { get; set; }
}
