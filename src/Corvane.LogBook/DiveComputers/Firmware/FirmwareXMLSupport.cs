using System.Xml;
using System.Xml.Linq;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Reads the firmware catalogue.</summary>
/// <remarks>
/// <code>
/// divecomputer             all firmware of a model
///   firmware model="…"     one image, for dive computers with this firmware id
///     url                  the image; its name begins with the model's
///     productname          the model, if the name of the image does not tell
///     language, version    such as "English" and "v92"
///     releasenotes, supporturl
/// </code>
/// </remarks>
public static class FirmwareXMLSupport
{
    /// <summary>Firmware that only leads to the next one.</summary>
    private const string Transitional = "transitional";

    /// <summary>None when it is no XML.</summary>
    public static XDocument? ParseManifestXmlDocument(string text)
    {
        try
        {
            using var reader = XmlReader.Create(new StringReader(text), new() { DtdProcessing = DtdProcessing.Prohibit });
            return XDocument.Load(reader);
        }
        catch (XmlException ex)
        {
            LogManager.Trace("The firmware catalogue cannot be read: " + ex.Message, LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    /// <summary>Leaves a copy for support.</summary>
    public static void WriteFirmwareXml(string text)
    {
        CoreFirmwareHelper.FirmwareFolderCheck();
        WholeFile.WriteText(Path.Combine(CoreFirmwareHelper.FirmwarePath, "FirmwareUpdate.xml"), text);
    }

    public static FirmwareInformationResponse GetFirmwareListForDiveComputer(XDocument document, string? firmwareId, bool englishOnly) => new()
    {
        Success = true,
        FirmwareInformationList = GetFirmwareListWithFilter(
            document,
            firmware => ModelOf(firmware) == (firmwareId ?? "") && (!englishOnly || firmware.Element("language")?.Value == "English")),
    };

    public static List<FirmwareInformation> GetFirmwareListWithFilter(XDocument document, Func<XElement, bool> filter)
        => [.. document.Descendants("firmware").Where(filter).Select(Read)];

    /// <summary>The model for each firmware id. Of several, the last counts.</summary>
    public static OrderedDictionary<string, string> GetFWIDModelNameMap(XDocument? document)
    {
        var models = new OrderedDictionary<string, string>();
        foreach (var firmware in document?.Descendants("divecomputer").Descendants("firmware") ?? [])
            if (ModelOf(firmware) != Transitional) models[ModelOf(firmware)] = GetProductNameFromFirmwareUrl(firmware.Element("url")?.Value);
        return models;
    }

    /// <summary>What stands before the version in the name of the image: "…/varrow_ai_v92.aes" is one for Varrow AI.</summary>
    public static string GetProductNameFromFirmwareUrl(string? url)
    {
        url = url?.ToLowerInvariant() ?? "";
        var end = url.IndexOf("_v", StringComparison.Ordinal);
        if (end < 1) end = url.IndexOf('_', StringComparison.Ordinal);
        var start = url.LastIndexOf('/') + 1;
        var name = end > start ? url[start..end] : "";
        return DiveComputerModels.All.FirstOrDefault(model => model.ImageNames.Contains(name))?.Name ?? DiveComputersConstId.CorvaneDevice;
    }

    /// <summary>The page about a model; without one, that of the support.</summary>
    public static string GetFirmwareSupportUrl(string? product, XDocument? document)
    {
        if (product == DiveComputersConstId.LorrinTx) product = DiveComputersConstId.Lorrin;
        var firmware = document is null ? null : GetFirmwareListWithFilter(document, _ => true).Find(firmware => firmware.ProductName.ToMinComparable() == product.ToMinComparable());
        return firmware?.SupportURL is { Length: > 0 } page ? page : UrlSource.SupportPage;
    }

    private static string ModelOf(XElement firmware) => firmware.Attribute("model")?.Value ?? "";

    private static FirmwareInformation Read(XElement firmware)
    {
        var url = firmware.Element("url")?.Value;
        return new(
            firmware.Element("productname")?.Value ?? GetProductNameFromFirmwareUrl(url),
            firmware.Element("language")?.Value ?? "",
            GetURI(url),
            firmware.Element("version") is { } version ? CoreFirmwareHelper.FirmwareVersionToInt(version.Value) : 0,
            GetURI(firmware.Element("releasenotes")?.Value),
            firmware.Element("supporturl")?.Value ?? "");
    }

    private static Uri? GetURI(string? text) => Uri.TryCreate(text, UriKind.Absolute, out var address) ? address : null;
}
