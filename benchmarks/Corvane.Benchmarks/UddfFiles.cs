/*
 * Makes large UDDF files out of many small ones. Write has UDDFDiveExportCreator turn a dive into
 * a document of its own. WriteAll copies the first such document, but fills its dive and site
 * sections with elements taken from many others. The site reaches the export through the static
 * DivePlace.FindSite, so documents have to be written one after the other. Copy passes XML from
 * one stream to another unchanged in content.
 */
using System.Text;
using System.Xml;
using Corvane.Dives;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>Dives of an hour as UDDF files.</summary>
internal static class UddfFiles
{
    private static readonly GeolocationSite[] Sites =
    [
        .. Enumerable.Range(1, 20).Select(i => new GeolocationSite
        {
            UniqueId = new Guid(i, 0, 0, new byte[8]).ToString(), Name = $"Wall {i}", Country = "Egypt", Latitude = i / 10d, Longitude = i / 5d,
        }),
    ];

    public static int SiteCount => Sites.Length;

    /// <summary>The dives of many documents in the first one, as a log book has them in one file. They were made at all the sites in turn.</summary>
    public static void WriteAll(string path, int count)
    {
        using var writer = XmlWriter.Create(path, new() { Encoding = new UTF8Encoding(false), Indent = true });
        // Whitespace has to be left out: the loop below ends at the first node that isn't an
        // element, and a line break between two sections would be one.
        using var first = XmlReader.Create(new MemoryStream(Write(SampleDives.Daily(1).First())), new() { IgnoreWhitespace = true });
        first.MoveToContent();
        writer.WriteStartElement(first.LocalName, first.NamespaceURI);
        writer.WriteAttributeString("version", first.GetAttribute("version"));
        first.Read();
        while (first.NodeType == XmlNodeType.Element)
        {
            switch (first.LocalName)
            {
                case "profiledata":
                    // Skip moves past the whole section, as WriteNode does below, so the reader
                    // then stands at the next section or at the root's end.
                    first.Skip();
                    writer.WriteStartElement("profiledata");
                    writer.WriteStartElement("repetitiongroup");
                    CopyEach("dive", SampleDives.Daily(count));
                    writer.WriteEndElement();
                    writer.WriteEndElement();
                    break;
                case "divesite":
                    first.Skip();
                    writer.WriteStartElement("divesite");
                    // As many dives as sites, so each site is written once. In the dives above the
                    // sites come round again: with 20 of them, dive 20, counted from 0, is at
                    // Sites[0].
                    CopyEach("site", SampleDives.Daily(SiteCount));
                    writer.WriteEndElement();
                    break;
                default:
                    writer.WriteNode(first, defattr: false);
                    break;
            }
        }

        void CopyEach(string element, IEnumerable<DiveLog> dives)
        {
            foreach (var (i, dive) in dives.Index())
            {
                using var document = XmlReader.Create(new MemoryStream(Write(dive, Sites[i % SiteCount])), new() { IgnoreWhitespace = true });
                document.ReadToFollowing(element);
                writer.WriteNode(document, defattr: false);
            }
        }
    }

    public static void Copy(Stream from, Stream to)
    {
        // The streams stay open for the caller. Disposing of the writer flushes it.
        using var reader = XmlReader.Create(from);
        using var writer = XmlWriter.Create(to);
        writer.WriteNode(reader, defattr: false);
    }

    private static byte[] Write(DiveLog recorded, GeolocationSite? site = null)
    {
        var (file, dive) = (new MemoryStream(), StoredDives.Of(recorded));
        // Set anew for each document, also to null, or the site of the one before would still be
        // found.
        DivePlace.FindSite = _ => site;
        UDDFDiveExportCreator.Write(file, dive, dive.DiveLogSamples);
        return file.ToArray();
    }
}
