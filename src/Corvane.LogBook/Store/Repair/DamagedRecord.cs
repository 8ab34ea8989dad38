using System.Buffers.Binary;

namespace Corvane.LogBook.Store;

/// <summary>A row of a table, or an entry of an index, as its bytes in the file tell it.</summary>
/// <param name="Values">In the order of the columns; older rows may have fewer. What is lost is null.</param>
/// <param name="IsWhole">False when a part is lost.</param>
internal sealed record DamagedRecord(long Row, object?[] Values, bool IsWhole)
{
    /// <summary>
    /// It begins with the length of its head and the type of each value; the values follow. None when these lengths don't add
    /// up: then it is no record.
    /// </summary>
    /// <param name="content">As much as there is of it.</param>
    /// <param name="length">As long as it was.</param>
    public static DamagedRecord? Read(long row, ReadOnlySpan<byte> content, long length)
    {
        var place = 0;
        var start = ReadNumber(content, ref place);
        if (start < place || start > content.Length) return null;
        var types = new List<long>();
        while (place < start) types.Add(ReadNumber(content, ref place));
        if (place != start || start + types.Sum(LengthOf) != length) return null;

        var values = new object?[types.Count];
        for (var i = 0; i < values.Length && place + LengthOf(types[i]) <= content.Length; i++)
        {
            values[i] = ReadValue(types[i], content.Slice(place, (int)LengthOf(types[i])));
            place += (int)LengthOf(types[i]);
        }

        return new(row, values, content.Length == length);
    }

    /// <summary>Seven bits a byte, the last of which has its highest bit clear; a ninth byte counts whole.</summary>
    public static long ReadNumber(ReadOnlySpan<byte> content, ref int place)
    {
        var number = 0L;
        for (var i = 0; i < 9 && place < content.Length; i++)
        {
            var part = content[place++];
            if (i == 8) return (number << 8) | part;
            number = (number << 7) | (part & 0x7FL);
            if (part < 0x80) break;
        }

        return number;
    }

    private static long LengthOf(long type) => type switch
    {
        >= 0 and <= 4 => type,
        5 => 6,
        6 or 7 => 8,
        8 or 9 => 0,
        // Nothing is longer than the last of these, and the lengths of rubbish can still be added up.
        >= 12 => Math.Min((type - 12) / 2, int.MaxValue),
        _ => int.MaxValue,
    };

    private static object? ReadValue(long type, ReadOnlySpan<byte> content) => type switch
    {
        0 => null,
        7 => BinaryPrimitives.ReadDoubleBigEndian(content),
        8 => 0L,
        9 => 1L,
        < 7 => ReadInteger(content),
        _ when type % 2 == 0 => content.ToArray(),
        _ when content.IsEmpty => "",
        _ => new Utf8Text(content.ToArray()),
    };

    private static long ReadInteger(ReadOnlySpan<byte> content)
    {
        var number = (long)(sbyte)content[0];
        foreach (var part in content[1..]) number = (number << 8) | part;
        return number;
    }
}
