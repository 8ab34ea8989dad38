using System.Globalization;
using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// Takes a UDDF file apart into one document a dive, each with everything that the dives of the file share. The file is
/// read twice, since that may stand behind the dives; only one dive is in memory at a time.
/// </summary>
internal sealed class UDDFFormatSplitter
{
    private static readonly XmlWriterSettings Settings = new()
    {
        Encoding = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false),
        // A line end in a note stays as it was, also on other systems.
        NewLineHandling = NewLineHandling.Entitize,
    };

    private static readonly UddfClass Root = UddfClass.Of(typeof(uddf));

    private readonly Func<Stream> _open;
    private readonly CancellationToken _cancellation;
    private readonly bool _isOfOlderInstallation;

    /// <summary>Where each dive site stands in what the dives share.</summary>
    private readonly List<(string? Id, int Start, int End)> _sites = [];

    /// <summary>What the dives share.</summary>
    private readonly byte[] _shared;

    private int _placeOfDives;

    /// <summary>Reads the file for the first time. Fails, with one of <see cref="UDDFFormatErrors"/>, when it is not sound.</summary>
    public UDDFFormatSplitter(Func<Stream> open, CancellationToken cancellation = default)
    {
        (_open, _cancellation) = (open, cancellation);
        _shared = UDDFFormatErrors.Wrap(ReadShared);
        if (DiveCount == 0) throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_NO_DIVES_IDENTIFIED);
        var shared = UDDFFormatHelpers.ReadDocument(_shared);
        _isOfOlderInstallation = UDDFFormatHelpers.IsOfOlderInstallation(shared);
        Sites = UDDFDiveSiteImporter.GetSites(shared);
    }

    public int DiveCount { get; private set; }

    /// <summary>By their ids.</summary>
    public IReadOnlyDictionary<string, UddfSite> Sites { get; }

    /// <summary>The document of each dive in the file's order, and the dive's key; no key for a dive without a date.</summary>
    public IEnumerable<(byte[] Document, string? LogId)> Split()
    {
        using var file = new UddfReader(_open()) { IsOfOlderInstallation = _isOfOlderInstallation };
        using var text = new MemoryStream();
        using var writer = XmlWriter.Create(text, Settings);
        var keys = new Dictionary<string, int>();
        // Within the root no dive need say again which namespace it is in.
        Start(writer, nameof(uddf), []);
        if (!file.Enter()) yield break;
        while (file.IsAtElement())
        {
            if (!IsAt(file, nameof(uddf.profiledata)))
            {
                file.Skip();
                continue;
            }

            foreach (var group in FindDives(file)) yield return CopyDive(file, group, writer, text, keys);
        }
    }

    private static bool IsAt(UddfReader file, string name) => file.IsUddf && file.Name == name;

    /// <summary>Writes a start tag to its end, so that what follows can be taken out of the text.</summary>
    private static void Start(XmlWriter writer, string name, IReadOnlyList<UddfAttribute> attributes)
    {
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        // Some older installations look only there.
        if (name == nameof(uddf)) writer.WriteAttributeString("xmlns", UddfVersion.Namespace);
        foreach (var attribute in attributes) attribute.Write(writer);
        writer.WriteString("");
        writer.Flush();
    }

    /// <summary>
    /// Some programs write no ids, or no time of day, and so give one key to several dives. The later ones get other ids, the
    /// same at each import. Only a dive that is there twice is one.
    /// </summary>
    /// <param name="keys">Those of the dives before, each with the hash of its dive.</param>
    private static string? FindFreeId(string? id, DateTime start, ReadOnlySpan<byte> dive, Dictionary<string, int> keys)
    {
        var hash = new HashCode();
        hash.AddBytes(dive);
        var (content, free) = (hash.ToHashCode(), id);
        for (var i = 2; UDDFFormatHelpers.GenerateLogId(free, start) is var key && !keys.TryAdd(key, content) && keys[key] != content; i++)
            free = string.Create(CultureInfo.InvariantCulture, $"{id}_{i}");
        return free;
    }

    /// <summary>What stands between the mark and the next quotation mark, wherever the mark is, as it is written there.</summary>
    private static HashSet<string> FindValues(ReadOnlySpan<byte> text, ReadOnlySpan<byte> mark)
    {
        var values = new HashSet<string>();
        while (text.IndexOf(mark) is >= 0 and var place)
        {
            text = text[(place + mark.Length)..];
            // A diver's note may have the mark, too, and nothing behind it.
            if (text.IndexOf((byte)'"') is >= 0 and var end) values.Add(Encoding.UTF8.GetString(text[..end]));
        }

        return values;
    }

    private static string? FindId(ReadOnlySpan<byte> element) => FindValues(element[..element.IndexOf((byte)'>')], " id=\""u8).FirstOrDefault();

    private static byte[] SetId(byte[] document, string? id)
    {
        XNamespace uddf = UddfVersion.Namespace;
        var root = XElement.Load(new MemoryStream(document), LoadOptions.PreserveWhitespace);
        root.Element(uddf + "profiledata")!.Descendants(uddf + "dive").First().SetAttributeValue(nameof(diveType.id), id);
        using var text = new MemoryStream();
        using (var writer = XmlWriter.Create(text, Settings)) root.Save(writer);
        return text.ToArray();
    }

    private (byte[] Document, string? LogId) CopyDive(
        UddfReader file, IReadOnlyList<UddfAttribute> group, XmlWriter writer, MemoryStream text, Dictionary<string, int> keys)
    {
        text.SetLength(0);
        var id = file.Attribute(nameof(diveType.id));
        file.LastDate = null;
        Start(writer, "repetitiongroup", group);
        UddfClass.Of(typeof(diveType)).Copy(file, writer);
        writer.WriteEndElement();
        writer.Flush();
        var dive = text.GetBuffer().AsSpan(0, (int)text.Length);
        var document = Join(dive);
        if (file.LastDate is not { } start) return (document, null);
        var freeId = FindFreeId(id, start, dive, keys);
        return (freeId == id ? document : SetId(document, freeId), UDDFFormatHelpers.GenerateLogId(freeId, start));
    }

    /// <summary>The dive with all that is shared but the dive sites of others: there may be thousands, and as many dives.</summary>
    private byte[] Join(ReadOnlySpan<byte> dive)
    {
        var named = FindValues(dive, " ref=\""u8);
        using var document = new MemoryStream();
        var place = 0;
        foreach (var (id, start, end) in _sites)
        {
            if (id is not null && named.Contains(id)) continue;
            CopyShared(document, place, start, dive);
            place = end;
        }

        CopyShared(document, place, _shared.Length, dive);
        return document.ToArray();
    }

    private void CopyShared(MemoryStream document, int start, int end, ReadOnlySpan<byte> dive)
    {
        if (start <= _placeOfDives && _placeOfDives < end)
        {
            document.Write(_shared, start, _placeOfDives - start);
            document.Write(dive);
            start = _placeOfDives;
        }

        document.Write(_shared, start, end - start);
    }

    private byte[] ReadShared()
    {
        using var file = new UddfReader(_open());
        using var text = new MemoryStream();
        using var writer = XmlWriter.Create(text, Settings);
        var attributes = UddfAttribute.ReadAll(file.Xml);
        if (file.Attribute(nameof(uddf.version)) is null) attributes = [.. attributes, new("", nameof(uddf.version), "", UddfVersion.WhenMissing)];
        Start(writer, nameof(uddf), attributes);
        if (file.Enter())
        {
            Root.CopyElements(file, writer, copyInstead: () =>
            {
                if (IsAt(file, nameof(uddf.divesite)))
                {
                    CopySites(file, writer, text);
                    return true;
                }

                if (!IsAt(file, nameof(uddf.profiledata))) return false;
                if (_placeOfDives == 0)
                {
                    Start(writer, nameof(uddf.profiledata), UddfAttribute.ReadAll(file.Xml));
                    _placeOfDives = (int)text.Length;
                    writer.WriteFullEndElement();
                }

                foreach (var _ in FindDives(file))
                {
                    DiveCount++;
                    file.Skip();
                }

                return true;
            });
        }

        file.ReadToEnd();
        writer.WriteEndElement();
        writer.Flush();
        return text.ToArray();
    }

    private void CopySites(UddfReader file, XmlWriter writer, MemoryStream text)
    {
        Start(writer, nameof(uddf.divesite), UddfAttribute.ReadAll(file.Xml));
        if (file.Enter())
        {
            UddfClass.Of(typeof(divesite)).CopyElements(file, writer, copyInstead: () =>
            {
                if (!IsAt(file, nameof(divesite.site))) return false;
                writer.Flush();
                var start = (int)text.Length;
                UddfClass.Of(typeof(siteType)).Copy(file, writer);
                writer.Flush();
                _sites.Add((FindId(text.GetBuffer().AsSpan(start, (int)text.Length - start)), start, (int)text.Length));
                return true;
            });
        }

        writer.WriteEndElement();
    }

    /// <summary>Goes from dive to dive. The caller takes it, or skips it. With it come the attributes of its group.</summary>
    private IEnumerable<IReadOnlyList<UddfAttribute>> FindDives(UddfReader file)
    {
        if (!file.Enter()) yield break;
        while (file.IsAtElement())
        {
            if (IsAt(file, "dive"))
            {
                yield return [];
            }
            else if (!IsAt(file, "repetitiongroup"))
            {
                file.Skip();
            }
            else
            {
                var group = UddfAttribute.ReadAll(file.Xml);
                if (!file.Enter()) continue;
                while (file.IsAtElement())
                {
                    _cancellation.ThrowIfCancellationRequested();
                    if (IsAt(file, "dive")) yield return group;
                    else file.Skip();
                }
            }
        }
    }
}
