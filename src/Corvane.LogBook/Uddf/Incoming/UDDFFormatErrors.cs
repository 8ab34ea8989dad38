using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>Codes for what can be wrong with a UDDF file. They are the messages of exceptions, and each has a text for the diver.</summary>
internal static class UDDFFormatErrors
{
    public const string ERROR_UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS = "UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS";
    public const string ERROR_UDDF_XML_INVALID_END_TAG = "UDDF_XML_INVALID_END_TAG";
    public const string ERROR_UDDF_XML_UNEXPECTED_TOKEN = "UDDF_XML_UNEXPECTED_TOKEN";
    public const string ERROR_UDDF_XML_GENERIC = "UDDF_XML_ERROR";
    public const string ERROR_UDDF_XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA = "XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA";
    public const string ERROR_UDDF_XML_NO_DIVES_IDENTIFIED = "UDDF_XML_NO_DIVES_IDENTIFIED";
    public const string ERROR_UNSUPORTED_VERSION = "UDDF_UNSUPORTED_VERSION";

    /// <summary>Finds the code by the parser's message, as nothing else tells its errors apart.</summary>
    public static InvalidDataException WrapXmlError(Exception error) => new(CodeOf(error.Message), error);

    public static InvalidDataException UnsupportedVersion(string version) => new(ERROR_UNSUPORTED_VERSION) { Data = { ["info"] = version } };

    /// <summary>Runs a function that reads XML, and turns an error of the parser into one of these codes.</summary>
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
