using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>What can be wrong with a UDDF file: codes, which the messages of exceptions are, and for which there are texts.</summary>
internal static class UDDFFormatErrors
{
    public const string ERROR_UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS = "UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS";
    public const string ERROR_UDDF_XML_INVALID_END_TAG = "UDDF_XML_INVALID_END_TAG";
    public const string ERROR_UDDF_XML_UNEXPECTED_TOKEN = "UDDF_XML_UNEXPECTED_TOKEN";
    public const string ERROR_UDDF_XML_GENERIC = "UDDF_XML_ERROR";
    public const string ERROR_UDDF_XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA = "XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA";
    public const string ERROR_UDDF_XML_NO_DIVES_IDENTIFIED = "UDDF_XML_NO_DIVES_IDENTIFIED";
    public const string ERROR_UNSUPORTED_VERSION = "UDDF_UNSUPORTED_VERSION";

    /// <summary>The parser tells these apart by its messages alone.</summary>
    public static InvalidDataException WrapXmlError(Exception error) => new(CodeOf(error.Message), error);

    public static InvalidDataException UnsupportedVersion(string version) => new(ERROR_UNSUPORTED_VERSION) { Data = { ["info"] = version } };

    /// <summary>Does what reads XML, and answers its failure in these codes.</summary>
    public static T Wrap<T>(Func<T> read)
    {
        try
        {
            return read();
        }
        catch (XmlException ex)
        {
            throw WrapXmlError(ex);
        }
    }

    private static string CodeOf(string message)
        => message.Contains("There are multiple root elements.", StringComparison.Ordinal) ? ERROR_UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS
            : message.Contains("start tag on line", StringComparison.Ordinal) ? ERROR_UDDF_XML_INVALID_END_TAG
            : message.Contains("unexpected token", StringComparison.Ordinal) ? ERROR_UDDF_XML_UNEXPECTED_TOKEN
            : ERROR_UDDF_XML_GENERIC;
}
