using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>Makes records of one type out of what a damaged file holds, as if SQLite had read them there.</summary>
/// <param name="database">Any sound one.</param>
/// <param name="columns">As the damaged file has them.</param>
/// <param name="rowNumber">The column that is the number of the row: there the file holds nothing.</param>
internal sealed class RowReader(DatabaseConnection database, Type recordType, IReadOnlyList<string> columns, string? rowNumber)
{
    private readonly string _select = $"SELECT {string.Join(',', columns.Select(name => $"? AS \"{name.Replace("\"", "\"\"", StringComparison.Ordinal)}\""))}";
    private readonly HashSet<string> _times = [.. recordType.GetProperties().Where(property => property.PropertyType == typeof(DateTime)).Select(property => property.Name)];

    /// <summary>None when the values cannot be those of such a record.</summary>
    public DamagedRow? Read(DamagedRecord stored)
    {
        if (stored.Values.Length > columns.Count) return null;
        var values = new object?[columns.Count];
        stored.Values.CopyTo(values, 0);
        for (var i = 0; i < values.Length; i++)
        {
            if (columns[i] == rowNumber) values[i] = stored.Row;
        }

        // A time that nobody can read costs no notes.
        return Read(values, stored.IsWhole) ?? Read([.. values.Zip(columns, (value, column) => _times.Contains(column) ? null : value)], stored.IsWhole);
    }

    private DamagedRow? Read(object?[] values, bool isWhole)
    {
        try
        {
            return new(database.Query(recordType, _select, values)[0], isWhole);
        }
        catch (Exception ex) when (ex is SqliteException { SqliteErrorCode: not SQLitePCL.raw.SQLITE_BUSY } or FormatException or InvalidCastException or OverflowException)
        {
            return null;
        }
    }
}
