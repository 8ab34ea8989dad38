using System.Globalization;
using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// Takes a UDDF file apart into one document for each dive, with what it needs of the parts that the dives share. The file is
/// read twice, since these parts may stand behind the dives; only one dive is in memory at a time.
/// </summary>
internal sealed class UDDFFormatSplitter
{
    public static readonly XmlWriterSettings Settings = new()
    {
        Encoding = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false),
        // A line end in a note stays as it was, also on other systems.
        NewLineHandling = NewLineHandling.Entitize,
    };

    private static readonly UddfClass Root = UddfClass.Of(typeof(uddf));

    private readonly Func<Stream> _open;
    private readonly CancellationToken _cancellation;
    private readonly SharedUddf _shared;

    /// <summary>Reads the file for the first time. Fails, with one of <see cref="UDDFFormatErrors"/>, when it is not sound.</summary>
    public UDDFFormatSplitter(Func<Stream> open, CancellationToken cancellation = default)
    {
        (_open, _cancellation) = (open, cancellation);
        var shared = UDDFFormatErrors.Wrap(ReadShared);
        if (DiveCount == 0) throw new InvalidDataException(UDDFFormatErrors.ERROR_UDDF_XML_NO_DIVES_IDENTIFIED);
        _shared = new(shared);
    }

    public int DiveCount { get; private set; }

    /// <inheritdoc cref="SharedUddf.Sites"/>
    public IReadOnlyDictionary<string, UddfSite> Sites => _shared.Sites;

    /// <summary>The document of each dive in the file's order, and the dive's key; no key for a dive without a date.</summary>
    public IEnumerable<(byte[] Document, string? LogId)> Split()
    {
        using var file = new UddfReader(_open()) { IsOfOlderInstallation = _shared.IsOfOlderInstallation };
        using var text = new MemoryStream();
        using var writer = XmlWriter.Create(text, Settings);
        var keys = new Dictionary<string, int>();
        // Within a root that declares the namespace, the dives are written without declaring it again.
        Start(writer, nameof(uddf), []);
        if (!file.Enter()) yield break;
        while (file.IsAtElement())
        {
            if (!IsAt(file, nameof(uddf.profiledata)))
            {
                file.Skip();
                continue;
            }

            foreach (var group in FindDives(file))
                if (CopyDive(file, group, writer, text, keys) is { } dive) yield return dive;
        }
    }

    private static bool IsAt(UddfReader file, string name) => file.IsUddf && file.Name == name;

    /// <summary>Writes a start tag to its end, so that what follows can be taken out of the text.</summary>
    private static void Start(XmlWriter writer, string name, IReadOnlyList<UddfAttribute> attributes)
    {
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        // Some older installations look for the namespace only in the root's first attribute.
        if (name == nameof(uddf)) writer.WriteAttributeString("xmlns", UddfVersion.Namespace);
        foreach (var attribute in attributes) attribute.Write(writer);
        writer.WriteString("");
        writer.Flush();
    }

    /// <summary>
    /// Some programs write no ids, or no time of day, and so give one key to several dives. The later ones get other ids, the
    /// same at each import. The same dive written twice keeps one key, and so becomes one dive.
    /// </summary>
    /// <param name="keys">The keys of the dives before, each with the hash of its dive.</param>
    private static string? FindFreeId(string? id, DateTime start, ReadOnlySpan<byte> dive, Dictionary<string, int> keys)
    {
        var hash = new HashCode();
        hash.AddBytes(dive);
        var (content, free) = (hash.ToHashCode(), id);
        for (var i = 2; UDDFFormatHelpers.GenerateLogId(free, start) is var key && !keys.TryAdd(key, content) && keys[key] != content; i++)
            free = string.Create(CultureInfo.InvariantCulture, $"{id}_{i}");
        return free;
    }

    private static byte[] SetId(byte[] document, string? id)
    {
        XNamespace uddf = UddfVersion.Namespace;
        var root = XElement.Load(new MemoryStream(document), LoadOptions.PreserveWhitespace);
        root.Element(uddf + "profiledata")!.Descendants(uddf + "dive").First().SetAttributeValue(nameof(diveType.id), id);
        using var text = new MemoryStream();
        using (var writer = XmlWriter.Create(text, Settings)) root.Save(writer);
        return text.ToArray();
    }

    /// <summary>Whether the dive is an empty element, such as some dive computers write for the dive before.</summary>
    private static bool IsStub(ReadOnlySpan<byte> dive)
        => dive.IndexOf("<samples"u8) < 0 && dive.IndexOf("<informationafterdive>"u8) < 0;

    /// <summary>The document of the next dive, and the dive's key. None for an empty element.</summary>
    private (byte[] Document, string? LogId)? CopyDive(
        UddfReader file, IReadOnlyList<UddfAttribute> group, XmlWriter writer, MemoryStream text, Dictionary<string, int> keys)
    {
        text.SetLength(0);
        var id = file.Attribute(nameof(diveType.id));
        file.LastDate = null;
        Start(writer, "repetitiongroup", group);
        UddfClass.Of(typeof(diveType)).Copy(file, writer);
        writer.WriteEndElement();
        writer.Flush();
        var dive = text.GetBuffer().AsMemory(0, (int)text.Length);
        if (file.LastDate is null && IsStub(dive.Span)) return null;
        var document = _shared.Join(dive);
        if (file.LastDate is not { } start) return (document, null);
        var freeId = FindFreeId(id, start, dive.Span, keys);
        return (freeId == id ? document : SetId(document, freeId), UDDFFormatHelpers.GenerateLogId(freeId, start));
    }

    private byte[] ReadShared()
    {
        using var file = new UddfReader(_open());
        using var text = new MemoryStream();
        using var writer = XmlWriter.Create(text, Settings);
        var attributes = UddfAttribute.ReadAll(file.Xml);
        var hasDives = false;
        if (file.Attribute(nameof(uddf.version)) is null) attributes = [.. attributes, new("", nameof(uddf.version), "", UddfVersion.WhenMissing)];
        Start(writer, nameof(uddf), attributes);
        if (file.Enter())
        {
            Root.CopyElements(file, writer, copyInstead: () =>
            {
                if (!IsAt(file, nameof(uddf.profiledata))) return false;
                if (!hasDives)
                {
                    Start(writer, nameof(uddf.profiledata), UddfAttribute.ReadAll(file.Xml));
                    writer.WriteEndElement();
                    hasDives = true;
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

    /// <summary>
    /// Moves the reader from dive to dive, and returns the attributes of each dive's group. The caller has to read or skip the dive.
    /// </summary>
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
