using System.Collections.Concurrent;
using System.Reflection;

namespace Corvane.Foundation;

/// <summary>How the values of one .NET type are kept in a column.</summary>
internal abstract class StoredType(Type type, string? declaration)
{
    private static readonly ConcurrentDictionary<Type, StoredType> Types = new(new StoredType[]
    {
        // Other installations read these files: neither the declarations nor the forms may change.
        new StoredType<bool>("integer", (row, i, value) => row.Bind(i, value ? 1 : 0), (row, i) => row.Int(i) == 1),
        new StoredType<byte>("integer", (row, i, value) => row.Bind(i, value), (row, i) => (byte)row.Int(i)),
        new StoredType<sbyte>("integer", (row, i, value) => row.Bind(i, value), (row, i) => (sbyte)row.Int(i)),
        new StoredType<short>("integer", (row, i, value) => row.Bind(i, value), (row, i) => (short)row.Int(i)),
        new StoredType<ushort>("integer", (row, i, value) => row.Bind(i, value), (row, i) => (ushort)row.Int(i)),
        new StoredType<int>("integer", (row, i, value) => row.Bind(i, value), (row, i) => row.Int(i)),
        new StoredType<uint>("bigint", (row, i, value) => row.Bind(i, (long)value), (row, i) => (uint)row.Long(i)),
        new StoredType<long>("bigint", (row, i, value) => row.Bind(i, value), (row, i) => row.Long(i)),
        new StoredType<float>("float", (row, i, value) => row.Bind(i, (double)value), (row, i) => (float)row.Double(i)),
        new StoredType<double>("float", (row, i, value) => row.Bind(i, value), (row, i) => row.Double(i)),
        new StoredType<decimal>("float", (row, i, value) => row.Bind(i, (double)value), (row, i) => (decimal)row.Double(i)),
        new StoredType<string>("varchar", (row, i, value) => row.Bind(i, value), (row, i) => row.Text(i)),
        new StoredType<Utf8Text>("varchar", (row, i, value) => row.BindText(i, value.Bytes), (row, i) => row.Blob(i) is { } utf8 ? new(utf8) : null),
        new StoredType<byte[]>("blob", (row, i, value) => row.Bind(i, value), (row, i) => row.Blob(i)),
        new StoredType<DateTime>("datetime", (row, i, value) => row.Bind(i, StoredDateTime.Write(value)),
            (row, i) => row.Text(i) is { } text ? StoredDateTime.Read(text) : default),
        new StoredType<DateTimeOffset>("bigint", (row, i, value) => row.Bind(i, value.UtcTicks),
            (row, i) => new DateTimeOffset(row.Long(i), TimeSpan.Zero)),
        new StoredType<TimeSpan>("bigint", (row, i, value) => row.Bind(i, value.Ticks), (row, i) => new TimeSpan(row.Long(i))),
        new StoredType<Guid>("varchar(36)", (row, i, value) => row.Bind(i, value.ToString()),
            (row, i) => row.Text(i) is { } text ? Guid.Parse(text) : default),
    }.Select(stored => KeyValuePair.Create(stored.Type, stored)));

    private readonly string? _declaration = declaration;

    public Type Type { get; } = type;

    public string Declaration => _declaration ?? throw new NotSupportedException($"Don't know about {Type.Name}");

    public static StoredType Of(Type type) => Types.GetOrAdd(type, static type =>
        Nullable.GetUnderlyingType(type) is { } underlying ? Make(nameof(NullableOf), underlying)
        : type.IsEnum ? Make(nameof(EnumOf), type)
        : Make(nameof(Unknown), type));

    public static StoredType TextBlobOf(Type type) => Make(nameof(TextBlob), type);

    public abstract void BindObject(PreparedStatement row, int column, object value);

    private static StoredType Make(string kind, Type type) => (StoredType)typeof(StoredType)
        .GetMethod(kind, BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(type).Invoke(null, null)!;

    private static StoredType<T?> NullableOf<T>() where T : struct
    {
        var stored = (StoredType<T>)Of(typeof(T));
        return new(
            stored._declaration,
            (row, i, value) => stored.Bind(row, i, value!.Value),
            (row, i) => row.IsNull(i) ? null : stored.Read(row, i));
    }

    private static StoredType<T> EnumOf<T>() where T : struct, Enum
        => new("integer", (row, i, value) => row.Bind(i, Convert.ToInt32(value, null)), (row, i) => (T)Enum.ToObject(typeof(T), row.Int(i)));

    private static StoredType<T> TextBlob<T>() => new("varchar",
        (row, i, value) => row.Bind(i, TextBlobTool.SerializeTextBlob(value!)),
        (row, i) => (T?)TextBlobTool.DeserializeTextBlob(row.IsText(i) ? row.Text(i) : null, typeof(T)));

    private static StoredType<T> Unknown<T>() => new(null,
        (_, _, _) => throw new NotSupportedException($"Cannot store type: {typeof(T).Name}"),
        (_, _) => throw new NotSupportedException($"Don't know how to read {typeof(T).Name}"));
}

/// <param name="bind">Binds a value, which is never null.</param>
/// <param name="read">Reads a column, which may be null in the table whatever the type.</param>
internal sealed class StoredType<T>(string? declaration, Action<PreparedStatement, int, T> bind, Func<PreparedStatement, int, T?> read)
    : StoredType(Nullable.GetUnderlyingType(typeof(T)) ?? typeof(T), declaration)
{
    public void Bind(PreparedStatement row, int column, T? value)
    {
        if (value is null) row.BindNull(column);
        else bind(row, column, value);
    }

    public T? Read(PreparedStatement row, int column) => read(row, column);

    public override void BindObject(PreparedStatement row, int column, object value) => Bind(row, column, (T)value);
}
