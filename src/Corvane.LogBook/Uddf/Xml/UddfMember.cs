/*
 * Joins a property of an element class to its XML name and the type that handles its value. Of
 * uses reflection once to choose the kind of member: a single value, a number, a list with bare
 * items, or a list with an element around them. Each kind then gets and sets the property through
 * typed delegates. UddfClass calls Read, Write and Copy for the element at hand, and the member
 * leaves the content to its type; copying never touches an object.
 */
using System.Collections;
using System.Reflection;
using System.Xml;
using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>One property of a UDDF element, and the element or attribute in which it stands.</summary>
internal abstract class UddfMember(string name, UddfType type)
{
    /// <summary>
    /// Found by name alone, so neither Single nor List may get an overload.
    /// </summary>
    private static readonly MethodInfo SingleMethod = typeof(UddfMember).GetMethod(nameof(Single), BindingFlags.NonPublic | BindingFlags.Static)!;
    private static readonly MethodInfo ListMethod = typeof(UddfMember).GetMethod(nameof(List), BindingFlags.NonPublic | BindingFlags.Static)!;

    public string Name => name;

    public UddfType Type => type;

    public static UddfMember Of(PropertyInfo property)
    {
        // Only a property declared as IReadOnlyList is a list. A List or an array would be taken
        // for a single value.
        var isList = property.PropertyType.IsGenericType && property.PropertyType.GetGenericTypeDefinition() == typeof(IReadOnlyList<>);
        var valueType = isList ? property.PropertyType.GetGenericArguments()[0] : property.PropertyType;
        // An inherited property gets the base class as its owner type, and the casts to that
        // accept derived elements too.
        var method = (isList ? ListMethod : SingleMethod).MakeGenericMethod(property.DeclaringType!, valueType);
        return (UddfMember)method.Invoke(null, [property])!;
    }

    /// <summary>The property's value; none when its element is to be left out.</summary>
    public abstract object? Get(object owner);

    /// <summary>Sets the property from the element on which the reader stands, and moves the reader behind it.</summary>
    public abstract void Read(UddfReader reader, object owner);

    /// <summary>Sets the property from the text of an attribute.</summary>
    public virtual void Read(string text, object owner) => throw new NotSupportedException();

    public virtual void Write(XmlWriter writer, object owner)
    {
        if (Get(owner) is { } value) type.Write(writer, name, value);
    }

    public virtual void Copy(UddfReader reader, XmlWriter writer) => type.Copy(reader, writer);

    private static UddfMember Single<TOwner, TValue>(PropertyInfo property)
    {
        var type = (UddfType?)UddfValue.Of(property) ?? UddfClass.Of(property.PropertyType);
        return typeof(TValue) == typeof(float?) ? new NumberMember<TOwner>(property, type) : new SingleMember<TOwner, TValue>(property, type);
    }

    private static UddfMember List<TOwner, TItem>(PropertyInfo property)
    {
        // Each XmlArrayItem attribute names one kind of item; without a type of its own it means
        // the list's item type. If there is no such attribute, the items stand without an element
        // around them.
        var items = property.GetCustomAttributes<XmlArrayItemAttribute>().ToDictionary(item => item.ElementName, item => TypeOf(item.Type ?? typeof(TItem)));
        return items.Count == 0 ? new ListMember<TOwner, TItem>(property, TypeOf(typeof(TItem))) : new HolderMember<TOwner, TItem>(property, items);

        static UddfType TypeOf(Type type) => type == typeof(string) ? UddfValue.Text : type == typeof(float) ? UddfValue.Number : UddfClass.Of(type);
    }

    /// <summary>A single value. If its element is there twice, the first counts, as in older installations.</summary>
    private class SingleMember<TOwner, TValue>(PropertyInfo property, UddfType type) : UddfMember(property.Name, type)
    {
        private readonly Func<TOwner, TValue?> _get = property.GetMethod!.CreateDelegate<Func<TOwner, TValue?>>();
        private readonly Action<TOwner, TValue> _set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();

        public override object? Get(object owner) => _get((TOwner)owner);

        /// <summary>
        /// The element is read even if the property is already set, as the reader has to get behind
        /// it.
        /// </summary>
        public override void Read(UddfReader reader, object owner) => Put((TOwner)owner, (TValue?)Type.Read(reader));

        public override void Read(string text, object owner) => Put((TOwner)owner, (TValue?)((UddfValue)Type).Parse(text));

        /// <summary>
        /// Sets the property only while it is null, so it must be nullable and start as null.
        /// Unreadable values don't count: of "abc" and then "12.5", a number property gets 12.5.
        /// </summary>
        protected void Put(TOwner owner, TValue? value)
        {
            if (value is not null && _get(owner) is null) _set(owner, value);
        }
    }

    /// <summary>Profiles hold thousands of numbers, so these are read without making an object of each.</summary>
    private sealed class NumberMember<TOwner>(PropertyInfo property, UddfType type) : SingleMember<TOwner, float?>(property, type)
    {
        /// <summary>
        /// Doesn't ask Type, which still serves attributes, writing and copying. A change to how
        /// that reads elements has no effect here.
        /// </summary>
        public override void Read(UddfReader reader, object owner) => Put((TOwner)owner, reader.ReadNumber());
    }

    /// <summary>A list with an element for each item.</summary>
    private class ListMember<TOwner, TItem>(PropertyInfo property, UddfType type) : UddfMember(property.Name, type)
    {
        private readonly Func<TOwner, IReadOnlyList<TItem>> _get = property.GetMethod!.CreateDelegate<Func<TOwner, IReadOnlyList<TItem>>>();
        private readonly Action<TOwner, IReadOnlyList<TItem>> _set = property.SetMethod!.CreateDelegate<Action<TOwner, IReadOnlyList<TItem>>>();

        public override object? Get(object owner) => _get((TOwner)owner);

        public override void Read(UddfReader reader, object owner) => Add(owner, Type.Read(reader));

        public override void Write(XmlWriter writer, object owner)
        {
            // An empty list writes nothing. The property must not be null, so it has to start as
            // an empty list.
            foreach (var item in _get((TOwner)owner)) Type.Write(writer, Name, item!);
        }

        protected void Add(object owner, object? item)
        {
            if (item is null) return;
            // The initial value may be a fixed empty collection. The first item puts a List in its
            // place, and later ones are added to that.
            if (_get((TOwner)owner) is not List<TItem> list) _set((TOwner)owner, list = []);
            list.Add((TItem)item);
        }
    }

    /// <summary>A list with one element around all items, which may be of several kinds.</summary>
    private sealed class HolderMember<TOwner, TItem>(PropertyInfo property, Dictionary<string, UddfType> items)
        : ListMember<TOwner, TItem>(property, items.Values.First())
    {
        public override void Read(UddfReader reader, object owner)
        {
            if (!reader.Enter()) return;
            // Loose text must be asked for first, as IsAtElement passes over it: the text "Cold"
            // before a paragraph "Clear" gives two items. When IsAtElement returns false, it has
            // also moved the reader behind the holder, which ends the loop.
            while (true)
            {
                // Some programs write notes without their paragraphs.
                if (Type == UddfValue.Text && reader.TakeText() is { } text) Add(owner, text);
                else if (!reader.IsAtElement()) return;
                else if (reader.IsUddf && items.TryGetValue(reader.Name, out var type)) Add(owner, type.Read(reader));
                else reader.Skip();
            }
        }

        public override void Write(XmlWriter writer, object owner)
        {
            if (Get(owner) is not IReadOnlyList<TItem> { Count: > 0 } list) return;
            writer.WriteStartElement(null, Name, UddfVersion.Namespace);
            foreach (var item in list)
            {
                // Only text and classes are told apart: a string takes the name of the first plain
                // kind, any other item that of the first class. Two classes in one list would both
                // get the first one's name.
                var (name, type) = items.First(kind => kind.Value is UddfValue == item is string);
                type.Write(writer, name, item!);
            }

            writer.WriteEndElement();
        }

        /// <summary>
        /// Type describes an item and not the element around the items, so the inherited Copy
        /// wouldn't fit.
        /// </summary>
        public override void Copy(UddfReader reader, XmlWriter writer) => UddfUnknown.Copy(reader, writer, items);
    }
}
