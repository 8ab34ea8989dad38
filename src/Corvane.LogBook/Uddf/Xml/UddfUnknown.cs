using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>Copies elements that this application has no use for, as other programs may have one.</summary>
internal static class UddfUnknown
{
    private static readonly string[] Numbers =
    [
        "altitude", "ar", "bodytemperature", "h2", "heading", "heartrate", "measuredpo2", "otu", "pulserate", "remainingbottomtime", "remainingo2time", "setpo2",
    ];

    /// <summary>Elements that older installations read wherever they stand. One bad value makes them refuse the dive.</summary>
    private static readonly Dictionary<string, UddfType> Everywhere = new(Numbers.Select(name => KeyValuePair.Create(name, (UddfType)UddfValue.Number)))
    {
        ["para"] = UddfValue.Text,
        ["datetime"] = UddfValue.Date,
        ["link"] = UddfClass.Of(typeof(linkType)),
    };

    /// <param name="known">The elements in it that this application knows after all.</param>
    public static void Copy(UddfReader reader, XmlWriter writer, Dictionary<string, UddfType>? known = null)
    {
        if (reader.IsUddf && Everywhere.TryGetValue(reader.Name, out var type))
        {
            type.Copy(reader, writer);
            return;
        }

        var xml = reader.Xml;
        if (reader.IsUddf) writer.WriteStartElement(null, reader.Name, UddfVersion.Namespace);
        else writer.WriteStartElement(xml.Prefix, reader.Name, xml.NamespaceURI);
        foreach (var attribute in UddfAttribute.ReadAll(xml)) attribute.Write(writer);
        if (reader.Enter())
        {
            while (xml.NodeType != XmlNodeType.EndElement)
            {
                if (xml.NodeType != XmlNodeType.Element)
                {
                    writer.WriteString(XmlText.WithoutControlCharacters(xml.Value));
                    xml.Read();
                }
                else if (known is not null && reader.IsUddf && known.TryGetValue(reader.Name, out type))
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
}
