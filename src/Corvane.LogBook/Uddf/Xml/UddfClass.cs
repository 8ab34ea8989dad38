using System.Collections.Concurrent;
using System.Reflection;
using System.Xml;
using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>How the elements of one class are read, written and copied. It is worked out once, from the class's properties.</summary>
internal sealed class UddfClass : UddfType
{
    private static readonly ConcurrentDictionary<Type, UddfClass> Classes = new();

    private readonly Func<object> _create;
    private readonly Dictionary<string, (UddfMember Member, UddfValue Value)> _attributes;
    private readonly UddfMember[] _members;
    private readonly Dictionary<string, UddfMember> _elements;
    private readonly (UddfMember Member, UddfValue Value)? _text;
    private readonly CompulsoryAttribute? _compulsory;

    private UddfClass(Type type)
    {
        PropertyInfo[] properties = [.. type.GetProperties().OrderBy(property => DepthOf(property.DeclaringType!)).ThenBy(property => property.MetadataToken)];
        var kinds = properties.ToLookup(property => property.IsDefined(typeof(XmlAttributeAttribute)) ? 'a' : property.IsDefined(typeof(XmlTextAttribute)) ? 't' : 'e');
        _create = () => Activator.CreateInstance(type)!;
        _attributes = kinds['a'].ToDictionary(property => property.Name, property => (UddfMember.Of(property), UddfValue.Of(property)!));
        _members = [.. kinds['e'].Select(UddfMember.Of)];
        _elements = _members.ToDictionary(member => member.Name);
        if (kinds['t'].FirstOrDefault() is { } text) _text = (UddfMember.Of(text), UddfValue.Of(text)!);
        _compulsory = type.GetCustomAttribute<CompulsoryAttribute>();
    }

    public static UddfClass Of(Type type) => Classes.GetOrAdd(type, type => new(type));

    public override object? Read(UddfReader reader)
    {
        var element = _create();
        reader.ReadAttributes((this, element), static (into, name, text) => into.Item1.TakeAttribute(into.element, name, text));
        if (_text is { } only) Take(element, only, reader.ReadText());
        else if (reader.Enter()) ReadElements(reader, element);
        return _compulsory is not null && _attributes.TryGetValue(_compulsory.Member, out var attribute) && attribute.Member.Get(element) is null ? null : element;
    }

    public override void Write(XmlWriter writer, string name, object value)
    {
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        if (value is uddf) DeclareNamespaces(writer);
        foreach (var (member, type) in _attributes.Values)
            if (member.Get(value) is { } attribute) writer.WriteAttributeString(member.Name, type.Format(attribute));
        if (_text is var (text, content) && text.Get(value) is { } only) writer.WriteString(content.Format(only));
        foreach (var member in _members) member.Write(writer, value);
        writer.WriteEndElement();
    }

    public override void Copy(UddfReader reader, XmlWriter writer)
    {
        var name = reader.Name;
        var attributes = UddfAttribute.ReadAll(reader.Xml);
        if (attributes.Count > 0) attributes = [.. attributes.Where(attribute => IsReadable(attribute))];
        if (_compulsory is { } needed && _attributes.ContainsKey(needed.Member) && !attributes.Any(attribute => attribute.Name == needed.Member))
        {
            reader.Skip();
            return;
        }

        if (_text is { } only)
        {
            CopyText(only.Value);
            return;
        }

        Start(writer, name, attributes);
        if (reader.Enter()) CopyElements(reader, writer);
        else AddMissing(writer, 0);
        writer.WriteEndElement();

        void CopyText(UddfValue value)
        {
            var text = reader.ReadText();
            if (text.Length > 0 && value.Repair(text, reader) is null) return;
            Start(writer, name, attributes);
            writer.WriteString(text.Trim());
            writer.WriteEndElement();
        }
    }

    /// <summary>Copies what is in the element that the reader has entered, and leaves it.</summary>
    /// <param name="copyInstead">May copy an element itself, or skip it.</param>
    public void CopyElements(UddfReader reader, XmlWriter writer, Func<bool>? copyInstead = null)
    {
        var found = 0;
        while (reader.IsAtElement())
        {
            if (copyInstead?.Invoke() == true) continue;
            if (!reader.IsUddf || !_elements.TryGetValue(reader.Name, out var member))
            {
                UddfUnknown.Copy(reader, writer);
                continue;
            }

            if (member.Name == _compulsory?.Member) found++;
            member.Copy(reader, writer);
        }

        AddMissing(writer, found);
    }

    /// <summary>Other programs look for them, and some only where they are first.</summary>
    private static void DeclareNamespaces(XmlWriter writer)
    {
        writer.WriteAttributeString("xmlns", UddfVersion.Namespace);
        writer.WriteAttributeString("xmlns", "xsi", null, "http://www.w3.org/2001/XMLSchema-instance");
        writer.WriteAttributeString("xmlns", "xsd", null, "http://www.w3.org/2001/XMLSchema");
    }

    private static int DepthOf(Type type) => type.BaseType is { } parent ? DepthOf(parent) + 1 : 0;

    private static void Take(object element, (UddfMember Member, UddfValue Value) part, string text)
    {
        if (part.Value.Parse(text) is { } value) part.Member.Put(element, value);
    }

    private void TakeAttribute(object element, string name, string text)
    {
        if (_attributes.TryGetValue(name, out var attribute)) Take(element, attribute, text);
    }

    private void ReadElements(UddfReader reader, object element)
    {
        while (reader.IsAtElement())
        {
            if (reader.IsUddf && _elements.TryGetValue(reader.Name, out var member)) member.Read(reader, element);
            else reader.Skip();
        }
    }

    private bool IsReadable(UddfAttribute attribute)
        => attribute.Namespace.Length > 0 || !_attributes.TryGetValue(attribute.Name, out var known) || known.Value.Parse(attribute.Value) is not null;

    private void AddMissing(XmlWriter writer, int found)
    {
        if (_compulsory is null || !_elements.ContainsKey(_compulsory.Member)) return;
        for (; found < _compulsory.Times; found++)
        {
            writer.WriteStartElement(null, _compulsory.Member, UddfVersion.Namespace);
            writer.WriteEndElement();
        }
    }
}
