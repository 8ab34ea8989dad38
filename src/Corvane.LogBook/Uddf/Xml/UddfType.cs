using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>What stands in an element: a text that means something, or further elements.</summary>
internal abstract class UddfType
{
    /// <summary>The element on which the reader stands, which then goes on behind it. None when it says nothing that can be read.</summary>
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
