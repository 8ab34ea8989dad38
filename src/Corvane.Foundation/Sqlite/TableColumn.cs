using System.Globalization;
using System.Reflection;

namespace Corvane.Foundation;

/// <summary>One property of a record type as a column of its table.</summary>
internal abstract class TableColumn(PropertyInfo property, StoredType stored)
{
    public string Name { get; } = property.GetCustomAttribute<ColumnAttribute>()?.Name ?? property.Name;

    public string PropertyName => property.Name;

    public bool IsPrimaryKey { get; } = property.IsDefined(typeof(PrimaryKeyAttribute));

    public bool IsAutoIncrement { get; } = property.IsDefined(typeof(AutoIncrementAttribute));

    public IEnumerable<IndexedAttribute> Indexes => property.GetCustomAttributes<IndexedAttribute>();

    /// <summary>The column as the statement that creates its table declares it.</summary>
    public string Declaration
    {
        get
        {
            var length = property.GetCustomAttribute<MaxLengthAttribute>() is { } max && stored.Type == typeof(string) ? $"({max.Length})" : "";
            var notNull = IsPrimaryKey || property.IsDefined(typeof(NotNullAttribute));
            var collation = property.GetCustomAttribute<CollationAttribute>()?.Name;
            return $"\"{Name}\" {stored.Declaration}{length} "
                + (IsPrimaryKey ? "primary key " : "")
                + (IsAutoIncrement ? "autoincrement " : "")
                + (notNull ? "not null " : "")
                + (string.IsNullOrEmpty(collation) ? "" : $"collate {collation} ");
        }
    }

    public static TableColumn Of(Type recordType, PropertyInfo property)
    {
        var stored = TextBlobTool.IsTextBlob(property) ? StoredType.TextBlobOf(property.PropertyType) : StoredType.Of(property.PropertyType);
        return (TableColumn)Activator.CreateInstance(typeof(TableColumn<,>).MakeGenericType(recordType, property.PropertyType), property, stored)!;
    }

    /// <summary>Binds the record's value, or null for a row number that SQLite has yet to give.</summary>
    public abstract void Bind(PreparedStatement row, int column, object record);

    public abstract void Read(PreparedStatement row, int column, object record);

    public void SetNumber(object record, long number)
        => property.SetValue(record, Convert.ChangeType(number, stored.Type, CultureInfo.InvariantCulture));
}

internal sealed class TableColumn<TRecord, TValue>(PropertyInfo property, StoredType<TValue> stored) : TableColumn(property, stored)
    where TRecord : class
{
    private readonly Func<TRecord, TValue?> _get = property.GetMethod!.CreateDelegate<Func<TRecord, TValue?>>();
    private readonly Action<TRecord, TValue?> _set = property.SetMethod!.CreateDelegate<Action<TRecord, TValue?>>();

    public override void Bind(PreparedStatement row, int column, object record)
    {
        var value = _get((TRecord)record);
        if (IsAutoIncrement && EqualityComparer<TValue>.Default.Equals(value, default)) row.BindNull(column);
        else stored.Bind(row, column, value);
    }

    public override void Read(PreparedStatement row, int column, object record) => _set((TRecord)record, stored.Read(row, column));
}
