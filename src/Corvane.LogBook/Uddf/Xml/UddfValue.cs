/*
 * Converts between the text in a UDDF document and a typed value, by means of a pair of functions,
 * one for each direction. `Of` picks the pair from the type of a property and its attributes.
 * Reading gives null for a text that isn't valid, and `Copy` relies on that to leave out an
 * element whose text `Repair` turns down.
 */
using System.ComponentModel;
using System.Reflection;
using System.Xml;

namespace Corvane.LogBook.Uddf;

/// <summary>A text that stands for a value: a number, a date, one of some words, or just itself.</summary>
internal sealed class UddfValue : UddfType
{
    public static readonly UddfValue Text = new(text => text, value => XmlText.WithoutControlCharacters((string)value));

    public static readonly UddfValue Number = new(text => UddfNumbers.ReadSingle(text), value => UddfNumbers.Write((float)value));

    public static readonly UddfValue Date = new(text => UddfDates.Read(text), value => UddfDates.Write((DateTime)value));

    private readonly Func<string, object?> _read;
    private readonly Func<object, string> _write;

    private UddfValue(Func<string, object?> read, Func<object, string> write) => (_read, _write) = (read, write);

    /// <summary>None for a property that holds elements.</summary>
    public static UddfValue? Of(PropertyInfo property)
    {
        var type = Nullable.GetUnderlyingType(property.PropertyType) ?? property.PropertyType;
        if (type == typeof(float)) return Number;
        // Without the attribute the limit is the largest double, so the check in `NumberWithin`
        // then turns away only infinity and NaN.
        if (type == typeof(double)) return NumberWithin(property.GetCustomAttribute<WithinAttribute>()?.Limit ?? double.MaxValue);
        if (type == typeof(DateTime)) return Date;
        if (type == typeof(string)) return property.GetCustomAttribute<LiteralsAttribute>() is { } literals ? OneOf(literals.Table) : Text;
        if (!type.IsEnum) return null;
        // The words are the names of the enum's members, in their exact case. With a
        // `DefaultValue` attribute an unknown word is read as that value, without one as null.
        return OneOf(Enum.GetValues(type).Cast<object>().ToDictionary(value => value.ToString()!), property.GetCustomAttribute<DefaultValueAttribute>()?.Value);
    }

    public object? Parse(string text) => _read(text);

    public string Format(object value) => _write(value);

    public override object? Read(UddfReader reader) => _read(reader.ReadText());

    public override void Write(XmlWriter writer, string name, object value)
    {
        writer.WriteStartElement(null, name, UddfVersion.Namespace);
        writer.WriteString(_write(value));
        writer.WriteEndElement();
    }

    public override void Copy(UddfReader reader, XmlWriter writer)
    {
        var name = reader.Name;
        // Name and attributes must be fetched before `ReadText`, which moves the reader past the
        // element.
        var attributes = UddfAttribute.ReadAll(reader.Xml);
        // Nothing has been written yet, so an element with an invalid text disappears whole, while
        // the reader has already passed it.
        if (Repair(reader.ReadText(), reader) is not { } text) return;
        Start(writer, name, attributes);
        writer.WriteString(text);
        writer.WriteEndElement();
    }

    /// <summary>The text as older installations read it; none when they can't.</summary>
    public string? Repair(string text, UddfReader reader)
    {
        switch (_read(text))
        {
            case null:
                return null;
            case DateTime date:
                // Taken from the text as it was, before the next line converts the date to clock
                // time.
                reader.LastDate = UddfDates.ReadMoment(text);
                return UddfDates.Write(UddfDates.ToClockTime(date, reader.IsOfOlderInstallation));
            case float or double:
                // Keeps the digits as they were written, where a way through float or double could
                // change them.
                return text.Trim();
            case var value:
                return _write(value);
        }
    }

    /// <summary>
    /// With a limit of 100, the numbers 100 and -100 are kept, while 100.5 gives null.
    /// </summary>
    private static UddfValue NumberWithin(double limit)
        => new(text => UddfNumbers.ReadDouble(text) is { } number && Math.Abs(number) <= limit ? number : null, value => UddfNumbers.Write((double)value));

    private static UddfValue OneOf(string table)
    {
        // The table is found by its name at run time, so a wrong name shows only when `Of` is
        // called for that property.
        var property = typeof(UDDFConversionDicts).GetProperty(table) ?? throw new MissingMemberException(nameof(UDDFConversionDicts), table);
        return OneOf(((IReadOnlyDictionary<string, string>)property.GetValue(null)!).Keys.ToDictionary(literal => literal, object (literal) => literal));
    }

    private static UddfValue OneOf(Dictionary<string, object> values, object? otherwise = null)
    {
        // Only the keys are trimmed. A literal with spaces around it is thus found without them,
        // but written with them. Two keys that differ just in such spaces would throw here.
        var known = values.ToDictionary(value => value.Key.Trim(), value => value.Value);
        return new(text => known.GetValueOrDefault(text.Trim(), otherwise!), value => value.ToString()!);
    }
}
