using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>The kind of an element's content: a value written as text, or further elements.</summary>
internal abstract class UddfType
{
    /// <summary>Reads the element on which the reader stands, and goes behind it. None when it has no valid content.</summary>
    public abstract object? Read(UddfReader reader);

    public abstract void Write(XmlWriter writer, string name, object value);

    /// <summary>Copies the element on which the reader stands, but for what older installations couldn't read.</summary>
    public abstract void Copy(UddfReader reader, XmlWriter writer);

    protected static void Start(XmlWriter writer, string name, IReadOnlyList<UddfAttribute> attributes)
    {
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        foreach (var attribute in attributes) attribute.Write(writer);
    }
}
