namespace Corvane.LogBook.Uddf;

internal sealed class siteType : namedType
{
    [Literals(nameof(UDDFConversionDicts.UddfEnvironmentDict))] public string? environment { get; set; }
    public geographyType? geography { get; set; }
    public sitedataType? sitedata { get; set; }
}
