using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// The versions of UDDF that can be read: all that begin with 3, for each of them only adds to the one before. The root says which
/// it is. Its namespace does too, but some programs have one of their own, or none.
/// </summary>
internal static partial class UddfVersion
{
    /// <summary>The namespace of documents that this application stores and exports.</summary>
    public const string Namespace = "http://www.streit.cc/uddf/3.2/";

    /// <summary>The version that is stored for a document without one.</summary>
    public const string WhenMissing = "3.2.1";

    private const int MajorVersion = 3;

    /// <summary>Returns the namespace of the root, on which the reader stands. Fails for other versions.</summary>
    public static string Check(XmlReader reader)
    {
        if (reader.LocalName != nameof(uddf)) throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_GENERIC);
        var version = reader.GetAttribute("version") ?? NamespaceWithVersion().Match(reader.NamespaceURI).Groups["version"].Value;
        if (int.TryParse(version.Split('.')[0], CultureInfo.InvariantCulture, out var major) && major != MajorVersion)
            throw UDDFFormatErrors.UnsupportedVersion(version);
        return reader.NamespaceURI;
    }

    [GeneratedRegex(@"/uddf/(?<version>[0-9.]+)/?$")]
    private static partial Regex NamespaceWithVersion();
}
