using System.Text;
using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// Walks through a UDDF document from element to element, whatever its encoding and prefix are. Elements count as UDDF
/// when they are in the root's namespace.
/// </summary>
internal sealed class UddfReader : IDisposable
{
    /// <summary>How deep elements may be nested. Real documents have some ten levels.</summary>
    private const int MostLevels = 200;

    private static readonly XmlReaderSettings Settings = new()
    {
        // A DTD could make gigabytes out of a small file. Without it, its entities are unknown, which is an error.
        DtdProcessing = DtdProcessing.Ignore,
        XmlResolver = null,
        IgnoreComments = true,
        IgnoreProcessingInstructions = true,
        IgnoreWhitespace = true,
        // A control character that is written as a number is taken out where it would be passed on.
        CheckCharacters = false,
        CloseInput = true,
    };

    private readonly XmlReader _xml;
    private readonly string _namespace;

    /// <summary>Moves to the root. Fails when this is no UDDF of a version that can be read.</summary>
    /// <param name="withSamples">False when nobody will ask for samples.</param>
    public UddfReader(Stream document, bool withSamples = true)
    {
        WithSamples = withSamples;
        _xml = XmlReader.Create(new XmlFileText(document), Settings);
        _xml.MoveToContent();
        _namespace = UddfVersion.Check(_xml);
    }

    public bool WithSamples { get; }

    /// <summary>The times in a file of an older installation are the dive computer's, although they claim to be UTC.</summary>
    public bool IsOfOlderInstallation { get; set; }

    /// <summary>The moment of the last date that was copied, as the file had it. Keys are made of it.</summary>
    public DateTime? LastDate { get; set; }

    /// <summary>The XML reader itself, for what this class has no method for.</summary>
    public XmlReader Xml => _xml;

    public string Name => _xml.LocalName;

    public bool IsUddf => (object)_xml.NamespaceURI == _namespace || _xml.NamespaceURI == _namespace;

    public string? Attribute(string name) => _xml.GetAttribute(name) is { } text ? XmlText.WithoutControlCharacters(text) : null;

    /// <summary>
    /// Whether the file's root is that of UDDF, in whatever version. Also true for a file that can't be opened, so that the import
    /// reports it.
    /// </summary>
    public static bool IsDocument(string path)
    {
        try
        {
            using var xml = XmlReader.Create(new XmlFileText(PatientFile.OpenRead(path)), Settings);
            return xml.MoveToContent() == XmlNodeType.Element && xml.LocalName == nameof(uddf);
        }
        catch (Exception ex) when (ex is XmlException or IOException or UnauthorizedAccessException)
        {
            return ex is not XmlException;
        }
    }

    /// <summary>Goes into the element. If that is empty, goes behind it and returns false.</summary>
    public bool Enter()
    {
        if (_xml.Depth > MostLevels) throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_GENERIC);
        var hasContent = !_xml.IsEmptyElement;
        _xml.Read();
        return hasContent;
    }

    /// <summary>Whether another element follows within the one that was entered. If not, goes behind that one.</summary>
    public bool IsAtElement()
    {
        while (_xml.NodeType != XmlNodeType.Element)
        {
            var isEnd = _xml.NodeType == XmlNodeType.EndElement;
            _xml.Read();
            if (isEnd) return false;
        }

        return true;
    }

    public void Skip() => _xml.Skip();

    /// <summary>Reads the text between two elements; none when the reader doesn't stand on any.</summary>
    public string? TakeText()
    {
        if (_xml.NodeType is not (XmlNodeType.Text or XmlNodeType.CDATA)) return null;
        var text = XmlText.WithoutControlCharacters(_xml.Value).Trim();
        _xml.Read();
        return text;
    }

    /// <summary>All text in the element, including that of its inner elements.</summary>
    public string ReadText() => Enter() ? ReadRest("") : "";

    /// <summary>The number in the element; none for any other text.</summary>
    public float? ReadNumber()
    {
        if (!Enter()) return null;
        var text = "";
        if (_xml.NodeType == XmlNodeType.Text)
        {
            text = _xml.Value;
            _xml.Read();
        }

        return UddfNumbers.ReadSingle(ReadRest(text));
    }

    /// <summary>Sets the owner's properties from the attributes of the element.</summary>
    public void ReadAttributes(Dictionary<string, UddfMember> known, object owner)
    {
        if (known.Count == 0 || !_xml.HasAttributes) return;
        while (_xml.MoveToNextAttribute())
            if (_xml.NamespaceURI.Length == 0 && known.TryGetValue(_xml.LocalName, out var attribute)) attribute.Read(_xml.Value, owner);
        _xml.MoveToElement();
    }

    /// <summary>Makes sure that the rest of the document is well-formed.</summary>
    public void ReadToEnd()
    {
        while (_xml.Read())
        {
        }
    }

    public void Dispose() => _xml.Dispose();

    /// <summary>The text up to the end of the element that was entered.</summary>
    private string ReadRest(string text)
    {
        StringBuilder? more = null;
        for (var depth = 0; ; _xml.Read())
        {
            switch (_xml.NodeType)
            {
                case XmlNodeType.Element when !_xml.IsEmptyElement:
                    depth++;
                    break;
                case XmlNodeType.EndElement when depth-- == 0:
                    _xml.Read();
                    return more?.ToString() ?? text;
                case XmlNodeType.Text or XmlNodeType.CDATA or XmlNodeType.SignificantWhitespace:
                    if (text.Length == 0) text = _xml.Value;
                    else (more ??= new(text)).Append(_xml.Value);
                    break;
            }
        }
    }
}
