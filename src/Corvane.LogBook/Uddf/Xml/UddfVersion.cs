using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>The versions of UDDF that can be read: 3.0 to 3.2. The namespace tells them, or the root's version where there is none.</summary>
internal static partial class UddfVersion
{
    /// <summary>Of the documents that are stored and written.</summary>
    public const string Namespace = "http://www.streit.cc/uddf/3.2/";

    /// <summary>For a document that names none.</summary>
    public const string WhenMissing = "3.2.1";

    private const int FirstMajorVersion = 3;

    /// <summary>The reader stands on the root, whose namespace is the answer.</summary>
    public static string Check(XmlReader reader)
    {
        var version = reader.GetAttribute("version");
        var form = Namespaces().Match(reader.NamespaceURI);
        if (reader.LocalName != nameof(uddf) || !(form.Success || reader.NamespaceURI.Length == 0))
            throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_GENERIC);
        if (form.Success && form.Groups["version"].Value is not ("3.0" or "3.1" or "3.2"))
            throw UDDFFormatErrors.UnsupportedVersion(version ?? form.Groups["version"].Value);
        if (version is not null && int.TryParse(version.Split('.')[0], CultureInfo.InvariantCulture, out var major) && major < FirstMajorVersion)
            throw UDDFFormatErrors.UnsupportedVersion(version);
        return reader.NamespaceURI;
    }

    [GeneratedRegex(@"^https?://www\.streit\.cc/uddf/(?<version>[0-9]+\.[0-9]+)/?$")]
    private static partial Regex Namespaces();
}
