using System.Text;
using System.Xml;
using Corvane.Dives;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>Dives of an hour as UDDF files.</summary>
internal static class UddfFiles
{
    /// <summary>The dives of many documents in the first one, as a log book has them in one file.</summary>
    public static void WriteAll(string path, int count)
    {
        using var writer = XmlWriter.Create(path, new() { Encoding = new UTF8Encoding(false), Indent = true });
        using var first = XmlReader.Create(new MemoryStream(Write(SampleDives.Daily(1).First())), new() { IgnoreWhitespace = true });
        first.MoveToContent();
        writer.WriteStartElement(first.LocalName, first.NamespaceURI);
        writer.WriteAttributeString("version", first.GetAttribute("version"));
        first.Read();
        while (first.NodeType == XmlNodeType.Element)
        {
            if (first.LocalName != "profiledata")
            {
                writer.WriteNode(first, defattr: false);
                continue;
            }

            first.Skip();
            writer.WriteStartElement("profiledata");
            writer.WriteStartElement("repetitiongroup");
            foreach (var dive in SampleDives.Daily(count))
            {
                using var document = XmlReader.Create(new MemoryStream(Write(dive)), new() { IgnoreWhitespace = true });
                document.ReadToFollowing("dive");
                writer.WriteNode(document, defattr: false);
            }

            writer.WriteEndElement();
            writer.WriteEndElement();
        }
    }

    public static void Copy(Stream from, Stream to)
    {
        using var reader = XmlReader.Create(from);
        using var writer = XmlWriter.Create(to);
        writer.WriteNode(reader, defattr: false);
    }

    private static byte[] Write(DiveLog recorded)
    {
        var (file, dive) = (new MemoryStream(), StoredDives.Of(recorded));
        UDDFDiveExportCreator.Write(file, dive, dive.DiveLogSamples, _ => null);
        return file.ToArray();
    }
}
