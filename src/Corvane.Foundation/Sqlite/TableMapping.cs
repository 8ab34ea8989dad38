using System.Collections.Concurrent;
using System.Reflection;

namespace Corvane.Foundation;

/// <summary>
/// The table that a record type stands for: one column for each public property that can be set, the type's own first,
/// then those of its bases. Made once for each type.
/// </summary>
public sealed class TableMapping
{
    private static readonly ConcurrentDictionary<Type, TableMapping> Mappings = new();
    private readonly Type _recordType;
    private readonly Dictionary<string, TableColumn> _columnsByName;

    private TableMapping(Type recordType)
    {
        _recordType = recordType;
        TableName = recordType.GetCustomAttribute<TableAttribute>()?.Name ?? recordType.Name;
        Columns = [.. PropertiesOf(recordType).Select(property => TableColumn.Of(recordType, property))];
        _columnsByName = Columns.ToDictionary(column => column.Name);
        PrimaryKey = Columns.FirstOrDefault(column => column.IsPrimaryKey);
        AutoIncrement = Columns.FirstOrDefault(column => column.IsAutoIncrement);
        TableColumn[] unnumbered = [.. Columns.Where(column => !column.IsAutoIncrement)];
        Insert = new(InsertText("", unnumbered), unnumbered);
        InsertOrReplace = new(InsertText("OR REPLACE", Columns), Columns);
        var updates = unnumbered.Where(column => !column.IsPrimaryKey).Select(column => $"\"{column.Name}\"=excluded.\"{column.Name}\"");
        InsertOrUpdate = new($"{InsertText("", unnumbered)} on conflict do update set {string.Join(",", updates)}", unnumbered);
    }

    public string TableName { get; }

    /// <summary>The name of the key's column, if there is a key.</summary>
    public string? PrimaryKeyName => PrimaryKey?.Name;

    internal TableColumn[] Columns { get; }

    internal TableColumn? PrimaryKey { get; }

    internal TableColumn? AutoIncrement { get; }

    internal InsertStatement Insert { get; }

    internal InsertStatement InsertOrReplace { get; }

    internal InsertStatement InsertOrUpdate { get; }

    internal string Create => $"create table if not exists \"{TableName}\"(\n{string.Join(",\n", Columns.Select(column => column.Declaration))})";

    internal string Drop => $"drop table if exists \"{TableName}\"";

    internal string Find => PrimaryKey is null
        ? $"select * from \"{TableName}\" limit 1"
        : $"select * from \"{TableName}\" where \"{PrimaryKey.Name}\" = ?";

    internal string Delete => PrimaryKey is null
        ? throw new NotSupportedException($"Cannot delete {TableName}: it has no PK")
        : $"delete from \"{TableName}\" where \"{PrimaryKey.Name}\" = ?";

    internal IEnumerable<string> CreateIndexes =>
        from column in Columns
        from mark in column.Indexes
        group (Column: column.Name, mark.Order, mark.Unique) by mark.Name ?? $"{TableName}_{column.Name}" into index
        select index.Select(part => part.Unique).Distinct().Count() > 1
            ? throw new InvalidOperationException("All the columns in an index must have the same value for their Unique property")
            : $"create {(index.First().Unique ? "unique" : "")} index if not exists \"{index.Key}\" on "
                + $"\"{TableName}\"(\"{string.Join("\", \"", index.OrderBy(part => part.Order).Select(part => part.Column))}\")";

    public static TableMapping Of(Type recordType) => Mappings.GetOrAdd(recordType, static type => new TableMapping(type));

    /// <summary>
    /// Columns whose names have one wrong bit, each with the right name. Damage does that, and SQLite finds no fault; but all that is in
    /// the column would count as missing. Not for a file of another version, where it may be another column.
    /// </summary>
    public IEnumerable<(string Wrong, string Right)> FindMisspelt(IReadOnlyCollection<string> names) =>
        from column in Columns
        where !names.Contains(column.Name)
        from name in names.Where(name => !_columnsByName.ContainsKey(name) && name.Length == column.Name.Length && name.Zip(column.Name).Sum(pair => int.PopCount(pair.First ^ pair.Second)) == 1).Take(1)
        select (name, column.Name);

    internal string AddColumn(TableColumn column) => $"alter table \"{TableName}\" add column {column.Declaration}";

    internal object NewRecord() => Activator.CreateInstance(_recordType)!;

    /// <summary>For each column of the result the record's column of exactly that name.</summary>
    internal TableColumn?[] ColumnsOf(PreparedStatement result)
    {
        var columns = new TableColumn?[result.ColumnCount];
        for (var i = 0; i < columns.Length; i++) columns[i] = _columnsByName.GetValueOrDefault(result.ColumnName(i));
        return columns;
    }

    private static IEnumerable<PropertyInfo> PropertiesOf(Type recordType)
    {
        const BindingFlags own = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;
        var seen = new HashSet<string>();
        for (var type = recordType; type != typeof(object) && type is not null; type = type.BaseType)
        {
            foreach (var property in type.GetProperties(own).OrderBy(property => property.MetadataToken))
            {
                if (seen.Add(property.Name) && property.GetMethod is { IsPublic: true } && property.SetMethod is { IsPublic: true }
                    && property.GetIndexParameters().Length == 0 && !property.IsDefined(typeof(IgnoreAttribute)))
                {
                    yield return property;
                }
            }
        }
    }

    private string InsertText(string orReplace, TableColumn[] columns) => columns.Length == 0
        ? $"insert {orReplace} into \"{TableName}\" default values"
        : $"insert {orReplace} into \"{TableName}\"({string.Join(",", columns.Select(column => $"\"{column.Name}\""))}) "
            + $"values ({string.Join(",", columns.Select(_ => "?"))})";
}
