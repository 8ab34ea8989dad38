using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>An attribute that is copied from one document to another.</summary>
internal readonly record struct UddfAttribute(string Prefix, string Name, string Namespace, string Value)
{
    private const string Declarations = "http://www.w3.org/2000/xmlns/";
    private const string SchemaInstance = "http://www.w3.org/2001/XMLSchema-instance";

    /// <summary>
    /// The attributes of the element on which the reader stands. Namespace declarations are left out, as the writer makes its own,
    /// and so are the attributes of XML schemas, which can make an element unreadable.
    /// </summary>
    public static IReadOnlyList<UddfAttribute> ReadAll(XmlReader reader)
    {
        if (!reader.HasAttributes) return [];
        var attributes = new List<UddfAttribute>();
        while (reader.MoveToNextAttribute())
        {
            if (reader.NamespaceURI is not (Declarations or SchemaInstance))
                attributes.Add(new(reader.Prefix, reader.LocalName, reader.NamespaceURI, XmlText.WithoutControlCharacters(reader.Value)));
        }

        reader.MoveToElement();
        return attributes;
    }

    public void Write(XmlWriter writer) => writer.WriteAttributeString(Prefix, Name, Namespace, Value);
}
