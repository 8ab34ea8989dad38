using System.Reflection;
using System.Xml;
using System.Xml.Serialization;

namespace Corvane.LogBook.Uddf;

/// <summary>One property of a UDDF element.</summary>
/// <param name="Items">What can stand within the element, when that only holds a list.</param>
/// <param name="Put">Sets the property, or adds to it when it is a list.</param>
internal sealed record UddfMember(string Name, UddfType Type, IReadOnlyDictionary<string, UddfType>? Items, Func<object, object?> Get, Action<object, object> Put)
{
    private static readonly MethodInfo SingleMethod = typeof(UddfMember).GetMethod(nameof(Single), BindingFlags.NonPublic | BindingFlags.Static)!;
    private static readonly MethodInfo ListMethod = typeof(UddfMember).GetMethod(nameof(List), BindingFlags.NonPublic | BindingFlags.Static)!;

    public static UddfMember Of(PropertyInfo property)
    {
        var isList = property.PropertyType.IsGenericType && property.PropertyType.GetGenericTypeDefinition() == typeof(IReadOnlyList<>);
        var valueType = isList ? property.PropertyType.GetGenericArguments()[0] : property.PropertyType;
        var method = (isList ? ListMethod : SingleMethod).MakeGenericMethod(property.DeclaringType!, valueType);
        return (UddfMember)method.Invoke(null, [property])!;
    }

    public void Read(UddfReader reader, object owner)
    {
        if (Items is null)
        {
            if (Type.Read(reader) is { } value) Put(owner, value);
            return;
        }

        if (!reader.Enter()) return;
        while (reader.IsAtElement())
        {
            if (!reader.IsUddf || !Items.TryGetValue(reader.Name, out var type)) reader.Skip();
            else if (type.Read(reader) is { } item) Put(owner, item);
        }
    }

    public void Write(XmlWriter writer, object owner)
    {
        if (Get(owner) is not { } value) return;
        if (value is not System.Collections.IEnumerable list || value is string) Type.Write(writer, Name, value);
        else if (Items is null) WriteEach(writer, list);
        else WriteAround(writer, list);
    }

    public void Copy(UddfReader reader, XmlWriter writer)
    {
        if (Items is null) Type.Copy(reader, writer);
        else UddfUnknown.Copy(reader, writer, Items);
    }

    private void WriteEach(XmlWriter writer, System.Collections.IEnumerable list)
    {
        foreach (var item in list) Type.Write(writer, Name, item);
    }

    private void WriteAround(XmlWriter writer, System.Collections.IEnumerable list)
    {
        var isEmpty = true;
        foreach (var item in list)
        {
            if (isEmpty) writer.WriteStartElement(null, Name, UddfVersion.Namespace);
            isEmpty = false;
            var (name, type) = Items!.Count == 1 ? Items.First() : Items.First(one => one.Value is UddfValue == item is string);
            type.Write(writer, name, item);
        }

        if (!isEmpty) writer.WriteEndElement();
    }

    private static UddfMember Single<TOwner, TValue>(PropertyInfo property)
    {
        var get = property.GetMethod!.CreateDelegate<Func<TOwner, TValue?>>();
        var set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();
        return new(property.Name, (UddfType?)UddfValue.Of(property) ?? UddfClass.Of(property.PropertyType), null, owner => get((TOwner)owner), (owner, value) =>
        {
            // Of an element that stands there twice, older installations read the first.
            if (get((TOwner)owner) is null) set((TOwner)owner, (TValue)value);
        });
    }

    private static UddfMember List<TOwner, TItem>(PropertyInfo property)
    {
        var get = property.GetMethod!.CreateDelegate<Func<TOwner, IReadOnlyList<TItem>>>();
        var set = property.SetMethod!.CreateDelegate<Action<TOwner, IReadOnlyList<TItem>>>();
        var items = property.GetCustomAttributes<XmlArrayItemAttribute>().ToDictionary(item => item.ElementName, item => TypeOf(item.Type ?? typeof(TItem)));
        return new(property.Name, items.Count > 0 ? UddfValue.Text : TypeOf(typeof(TItem)), items.Count > 0 ? items : null, owner => get((TOwner)owner), (owner, item) =>
        {
            if (get((TOwner)owner) is not List<TItem> list) set((TOwner)owner, list = []);
            list.Add((TItem)item);
        });
    }

    private static UddfType TypeOf(Type type) => type == typeof(string) ? UddfValue.Text : UddfClass.Of(type);
}
