namespace Corvane.LogBook.Uddf;

/// <summary>Says which program wrote a document, and who made it.</summary>
internal static class UDDFExportFileHeader
{
    private const string Maker = "Corvane";

    public static generator GetUDDFGeneratorInfo(UddfIds ids) => new()
    {
        name = UDDFFormatHelpers.GeneratorName,
        type = generatorType.logbook,
        manufacturer = GetUDDFManufacturer(ids),
        version = SystemInformation.ApplicationVersion,
        datetime = MachinePorts.Clock.GetUtcNow().UtcDateTime.RemoveMs(),
    };

    /// <summary>The maker of the program and of the dive computers.</summary>
    public static manufacturerType GetUDDFManufacturer(UddfIds ids) => new()
    {
        id = ids.Claim(Maker),
        name = Maker,
        contact = new() { language = "English", email = UrlSource.SupportEmail, homepage = UrlSource.Corvane },
    };
}
