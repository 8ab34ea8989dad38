using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>Copies elements that this application has no use for. Others may.</summary>
internal static class UddfUnknown
{
    /// <summary>Older installations read these too, as numbers, and refuse the dive when they are none.</summary>
    private static readonly HashSet<string> Numbers =
    [
        "altitude", "ar", "bodytemperature", "h2", "heading", "heartrate", "measuredpo2", "otu", "pulserate", "remainingbottomtime", "remainingo2time", "setpo2",
    ];

    /// <param name="known">The elements in it that this application knows after all.</param>
    public static void Copy(UddfReader reader, XmlWriter writer, IReadOnlyDictionary<string, UddfType>? known = null)
    {
        var xml = reader.Xml;
        var attributes = UddfAttribute.ReadAll(xml);
        if (reader.IsUddf && Numbers.Contains(reader.Name))
        {
            CopyNumber(reader, writer, attributes);
            return;
        }

        Start(reader, writer, attributes);
        if (reader.Enter())
        {
            for (; xml.NodeType != XmlNodeType.EndElement;)
            {
                if (xml.NodeType != XmlNodeType.Element)
                {
                    writer.WriteString(xml.Value);
                    xml.Read();
                }
                else if (known is not null && reader.IsUddf && known.TryGetValue(reader.Name, out var type))
                {
                    type.Copy(reader, writer);
                }
                else
                {
                    Copy(reader, writer);
                }
            }

            xml.Read();
        }

        writer.WriteEndElement();
    }

    private static void CopyNumber(UddfReader reader, XmlWriter writer, IReadOnlyList<UddfAttribute> attributes)
    {
        var name = reader.Name;
        var text = reader.ReadText();
        if (UddfNumbers.ReadSingle(text) is null) return;
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        foreach (var attribute in attributes) attribute.Write(writer);
        writer.WriteString(text.Trim());
        writer.WriteEndElement();
    }

    private static void Start(UddfReader reader, XmlWriter writer, IReadOnlyList<UddfAttribute> attributes)
    {
        if (reader.IsUddf) writer.WriteStartElement(null, reader.Name, UddfVersion.Namespace);
        else writer.WriteStartElement(reader.Xml.Prefix, reader.Name, reader.Xml.NamespaceURI);
        foreach (var attribute in attributes) attribute.Write(writer);
    }
}
