using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// What the dives of a UDDF file share. Each dive is stored as a document of its own, with only those shared parts that it may need:
/// there may be thousands of sites and buddies, and as many dives.
/// </summary>
internal sealed class SharedUddf
{
    /// <summary>Longer texts are cut. In characters, each of which may take three bytes.</summary>
    private const int LongestText = 16 * 1024;

    /// <summary>In bytes. Larger elements are left out: no site or buddy is like that, and they would fill the log book.</summary>
    private const int LargestElement = 64 * 1024;

    /// <summary>In bytes. So much of an element's content goes with every dive, even if the dive doesn't refer to it.</summary>
    private const int MostForEachDive = 16 * 1024;

    /// <summary>
    /// Elements whose content is divided among the dives: each gets the pieces that it refers to. Where the value is true, every dive
    /// also gets the first pieces, as a dive without links is taken to have used the first gases.
    /// </summary>
    private static readonly Dictionary<string, bool> Holders = new()
    {
        [nameof(uddf)] = true,
        [nameof(uddf.generator)] = true,
        [nameof(uddf.diver)] = false,
        [nameof(diver.owner)] = true,
        [nameof(personType.equipment)] = false,
        [nameof(uddf.divesite)] = false,
        [nameof(uddf.gasdefinitions)] = true,
        [nameof(uddf.decomodel)] = true,
        [nameof(uddf.profiledata)] = true,
        [nameof(uddf.tablegeneration)] = true,
        [nameof(tablegeneration.calculateprofile)] = false,
    };

    /// <summary>The document without dives, and without what only some of them need.</summary>
    private readonly byte[] _frame;

    private readonly List<Part> _parts = [];
    private readonly ILookup<string, Part> _partsById;
    private int _placeOfDives;

    /// <param name="document">The file without its dives.</param>
    public SharedUddf(byte[] document)
    {
        var root = XElement.Load(new MemoryStream(document), LoadOptions.PreserveWhitespace);
        ShortenTexts(root);
        var whole = UDDFFormatHelpers.ReadDocument(Encoding.UTF8.GetBytes(root.ToString(SaveOptions.DisableFormatting)));
        IsOfOlderInstallation = UDDFFormatHelpers.IsOfOlderInstallation(whole);
        Sites = UDDFDiveSiteImporter.GetSites(whole);
        using var text = new MemoryStream();
        using (var writer = XmlWriter.Create(text, UDDFFormatSplitter.Settings)) Write(root, writer, text);
        _frame = text.ToArray();
        _partsById = _parts.ToLookup(part => part.Id);
    }

    public bool IsOfOlderInstallation { get; }

    /// <summary>The file's dive sites by their ids.</summary>
    public IReadOnlyDictionary<string, UddfSite> Sites { get; }

    /// <summary>Makes the document of one dive.</summary>
    /// <param name="dive">The dive in its <see cref="repetitiongroupType"/>, as XML.</param>
    public byte[] Join(ReadOnlyMemory<byte> dive)
    {
        using var document = new MemoryStream();
        var place = 0;
        var parts = FindValues(dive.Span, " ref=\""u8).SelectMany(id => _partsById[id]).Append(new("", _placeOfDives, 0, dive));
        foreach (var part in parts.OrderBy(part => part.Place).ThenBy(part => part.Order))
        {
            document.Write(_frame.AsSpan(place..part.Place));
            document.Write(part.Text.Span);
            place = part.Place;
        }

        document.Write(_frame.AsSpan(place));
        return document.ToArray();
    }

    /// <summary>All texts between the mark and the next quotation mark, with their XML escapes left as they are.</summary>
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

    private static void ShortenTexts(XElement root)
    {
        foreach (var text in root.DescendantNodes().OfType<XText>().Where(text => text.Value.Length > LongestText)) text.Value = Shorten(text.Value);
        foreach (var attribute in root.DescendantsAndSelf().Attributes().Where(attribute => attribute.Value.Length > LongestText)) attribute.Value = Shorten(attribute.Value);
    }

    /// <summary>Never cuts a surrogate pair in two, as half of one couldn't be written.</summary>
    private static string Shorten(string text) => text[..(char.IsHighSurrogate(text[LongestText - 1]) ? LongestText - 1 : LongestText)];

    private void Write(XElement holder, XmlWriter writer, MemoryStream text)
    {
        Start(holder, writer);
        var name = holder.Name.LocalName;
        if (name == nameof(uddf.profiledata)) _placeOfDives = (int)text.Length;
        // Older installations may write links that lead to no site, so the file's only site goes with every dive.
        var isOnlySite = IsOfOlderInstallation && name == nameof(uddf.divesite) && holder.Elements().Count() == 1;
        var room = Holders[name] || isOnlySite ? MostForEachDive : 0;
        var computers = name == nameof(personType.equipment) ? holder.Elements(holder.Name.Namespace + nameof(equipmentType.divecomputer)).Take(2).ToArray() : [];
        foreach (var element in holder.Elements())
        {
            if (Holders.ContainsKey(element.Name.LocalName))
            {
                Write(element, writer, text);
                continue;
            }

            var start = (int)text.Length;
            element.WriteTo(writer);
            writer.Flush();
            var written = text.GetBuffer().AsSpan(start..(int)text.Length);
            if (written.Length <= room)
            {
                room -= written.Length;
                continue;
            }

            // Some programs link no dive to its computer, so the file's only one goes with all dives.
            if (computers is [var only] && only == element && written.Length <= MostForEachDive) continue;

            if (written.Length <= LargestElement && FindId(written) is { } id) _parts.Add(new(id, start, _parts.Count, written.ToArray()));
            text.SetLength(start);
        }

        writer.WriteEndElement();
        writer.Flush();
    }

    /// <summary>Writes the start tag to its end, so that what follows can be taken out of the text.</summary>
    private static void Start(XElement holder, XmlWriter writer)
    {
        holder.Attributes().Where(attribute => !attribute.IsNamespaceDeclaration && attribute.Name.LocalName is not ("id" or "version")).Remove();
        using var tag = holder.CreateReader();
        tag.MoveToContent();
        writer.WriteStartElement(tag.Prefix, tag.LocalName, tag.NamespaceURI);
        writer.WriteAttributes(tag, defattr: false);
        writer.WriteString("");
        writer.Flush();
    }

    /// <param name="Place">Where it belongs in the frame.</param>
    private sealed record Part(string Id, int Place, int Order, ReadOnlyMemory<byte> Text);
}
