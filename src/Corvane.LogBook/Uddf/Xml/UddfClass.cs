/*
 * Works out from a class's properties which attributes, text and inner elements it has, and with
 * these tables reads an element into an object, writes an object, or copies an element straight
 * from reader to writer. Of keeps one instance for each class. Building it calls UddfMember.Of for
 * each property, which comes back to Of for the classes of inner elements. Later calls take the
 * same way down: each inner element goes to its member, and from there to the type of its value.
 * Attributes are dealt with first, as neither reader nor writer can go back to them after the
 * content.
 */
using System.Collections.Concurrent;
using System.Collections.Frozen;
using System.Reflection;
using System.Xml;
using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>How the elements of one class are read, written and copied. It is worked out once, from the class's properties.</summary>
internal sealed class UddfClass : UddfType
{
    /// <summary>
    /// A class is stored only when its constructor is done, so one that contains itself, directly
    /// or through others, would never finish being built.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, UddfClass> Classes = new();

    private static readonly MethodInfo CreateMethod = typeof(UddfClass).GetMethod(nameof(Create), BindingFlags.NonPublic | BindingFlags.Static)!;

    private readonly Func<object> _create;
    private readonly Dictionary<string, UddfMember> _attributes;

    /// <summary>The inner elements in the order in which they are written.</summary>
    private readonly UddfMember[] _members;

    private readonly FrozenDictionary<string, UddfMember> _elements;

    /// <summary>The inner elements that are read when nobody will ask for samples.</summary>
    private readonly FrozenDictionary<string, UddfMember> _outline;

    private readonly UddfMember? _text;
    private readonly CompulsoryAttribute? _compulsory;

    private UddfClass(Type type)
    {
        var properties = PropertiesOf(type);
        // The delegate saves reflection for each new element. Create demands a public constructor
        // without parameters.
        _create = CreateMethod.MakeGenericMethod(type).CreateDelegate<Func<object>>();
        _attributes = properties.Where(property => property.IsDefined(typeof(XmlAttributeAttribute))).Select(UddfMember.Of).ToDictionary(member => member.Name);
        _text = properties.Where(property => property.IsDefined(typeof(XmlTextAttribute))).Select(UddfMember.Of).FirstOrDefault();
        // Any public property that is neither attribute nor text counts as an inner element, even
        // a mere helper.
        _members = [.. properties.Where(property => !_attributes.ContainsKey(property.Name) && property.Name != _text?.Name).Select(UddfMember.Of)];
        _elements = _members.ToFrozenDictionary(member => member.Name);
        _outline = _members.Where(member => !type.GetProperty(member.Name)!.IsDefined(typeof(ForSamplesAttribute))).ToFrozenDictionary(member => member.Name);
        _compulsory = type.GetCustomAttribute<CompulsoryAttribute>();
    }

    public static UddfClass Of(Type type) => Classes.GetOrAdd(type, type => new(type));

    public override object? Read(UddfReader reader)
    {
        var element = _create();
        reader.ReadAttributes(_attributes, element);
        if (_text is not null) _text.Read(reader, element);
        else if (reader.Enter()) ReadElements(reader, element);
        // A compulsory attribute with unreadable text is still null here, so it counts as missing.
        // The reader is already behind the element, and the caller can go on.
        return _compulsory is not null && _attributes.TryGetValue(_compulsory.Member, out var attribute) && attribute.Get(element) is null ? null : element;
    }

    public override void Write(XmlWriter writer, string name, object value)
    {
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        if (value is uddf) DeclareNamespaces(writer);
        foreach (var attribute in _attributes.Values)
            if (attribute.Get(value) is { } text) writer.WriteAttributeString(attribute.Name, ((UddfValue)attribute.Type).Format(text));
        if (_text?.Get(value) is { } only) writer.WriteString(((UddfValue)_text.Type).Format(only));
        foreach (var member in _members) member.Write(writer, value);
        writer.WriteEndElement();
    }

    public override void Copy(UddfReader reader, XmlWriter writer)
    {
        // ReadText below moves the reader on before the name is written.
        var name = reader.Name;
        var attributes = UddfAttribute.ReadAll(reader.Xml);
        // Unreadable attributes go first, so that a compulsory one with a bad value also counts as
        // missing.
        if (attributes.Count > 0) attributes = [.. attributes.Where(IsReadable)];
        if (_compulsory is { Member: var needed } && _attributes.ContainsKey(needed) && !attributes.Any(attribute => attribute.Name == needed))
        {
            reader.Skip();
        }
        else if (_text is not null)
        {
            // Nothing is written before the text is checked, so a dropped element leaves no trace.
            // An element with empty text is kept.
            var text = reader.ReadText().Trim();
            if (text.Length > 0 && ((UddfValue)_text.Type).Repair(text, reader) is null) return;
            Start(writer, name, attributes);
            writer.WriteString(text);
            writer.WriteEndElement();
        }
        else
        {
            Start(writer, name, attributes);
            if (reader.Enter()) CopyElements(reader, writer);
            else AddMissing(writer, 0);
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
            // When it returns true, the callback must have moved the reader on, or the loop would
            // meet the same element for ever.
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

    /// <summary>Other programs look for these declarations, and some only among the first attributes.</summary>
    private static void DeclareNamespaces(XmlWriter writer)
    {
        writer.WriteAttributeString("xmlns", UddfVersion.Namespace);
        writer.WriteAttributeString("xmlns", "xsi", null, "http://www.w3.org/2001/XMLSchema-instance");
        writer.WriteAttributeString("xmlns", "xsd", null, "http://www.w3.org/2001/XMLSchema");
    }

    private static object Create<T>()
        where T : new()
        => new T();

    /// <summary>The properties of the base class come first.</summary>
    private static PropertyInfo[] PropertiesOf(Type type) => type.BaseType is { } parent
        ? [.. PropertiesOf(parent), .. type.GetProperties(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)]
        : [];

    private void ReadElements(UddfReader reader, object element)
    {
        // An element that isn't in the outline is skipped like an unknown one, and its property
        // keeps its initial value.
        var elements = reader.WithSamples ? _elements : _outline;
        while (reader.IsAtElement())
        {
            if (reader.IsUddf && elements.TryGetValue(reader.Name, out var member)) member.Read(reader, element);
            else reader.Skip();
        }
    }

    /// <summary>
    /// Attributes with a namespace or an unknown name are kept. A known one must have a value that
    /// its type can parse.
    /// </summary>
    private bool IsReadable(UddfAttribute attribute)
        => attribute.Namespace.Length > 0 || !_attributes.TryGetValue(attribute.Name, out var known) || ((UddfValue)known.Type).Parse(attribute.Value) is not null;

    /// <summary>
    /// Adds empty elements up to the number in Times: if that is 2 and one was found, one is added;
    /// if three were found, none. Does nothing when the compulsory member is an attribute.
    /// </summary>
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
