using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>One table of a damaged file, with every row that can still be read. A lost page costs the rows on it.</summary>
internal sealed class DamagedTable(DatabaseConnection file, Type recordType)
{
    private const int RowsAtOnce = 200;

    /// <summary>Of a dive log's older tables, which have a row for each sample.</summary>
    private const long MostRows = 1L << 40;

    /// <summary>Looked for one by one behind the last row that is found, because another lost page may lie there.</summary>
    private const long RowsToTry = 1000;

    private readonly string[] _times = [.. recordType.GetProperties().Where(property => property.PropertyType == typeof(DateTime)).Select(property => property.Name)];
    private readonly string _name = $"\"{TableMapping.Of(recordType).TableName}\"";

    /// <summary>The rows, some at a time.</summary>
    public IEnumerable<List<object>> Read() => FindRows(0, FindLastRow()).Chunk(RowsAtOnce).Select(ReadRows);

    /// <summary>The keys that the table's index holds, also those of rows that are lost.</summary>
    public IReadOnlyCollection<string> ReadKeys()
    {
        var key = TableMapping.Of(recordType).PrimaryKeyName;
        return [.. ReadFromEnd("ASC").Union(ReadFromEnd("DESC"))];

        // The index ends where a page is damaged. What lies behind that is found from the other end.
        IEnumerable<string> ReadFromEnd(string order)
        {
            var found = new HashSet<string>();
            for (string? last = null; ;)
            {
                var isBehind = last is null ? "1 OR ?" : order == "ASC" ? $"\"{key}\" > ?" : $"\"{key}\" < ?";
                var keys = Try(() => file.QueryValues<string>($"SELECT \"{key}\" FROM {_name} WHERE {isBehind} ORDER BY \"{key}\" {order} LIMIT {RowsAtOnce}", last ?? "")) ?? [];
                var known = found.Count;
                found.UnionWith(keys.OfType<string>());
                // Behind a key that is no text any more, or on what is left of a page, the same ones come again.
                if (found.Count == known) return found;
                last = keys.OfType<string>().Last();
            }
        }
    }

    private static T? Try<T>(Func<T> read)
    {
        try
        {
            return read();
        }
        catch (Exception ex) when (ex is SqliteException { SqliteErrorCode: not SQLitePCL.raw.SQLITE_BUSY } or FormatException or InvalidCastException or OverflowException)
        {
            return default;
        }
    }

    private long FindLastRow()
    {
        if (Try(() => file.QueryValues<long?>($"SELECT max(rowid) FROM {_name}")) is [var last]) return last ?? 0;
        // Read from the index, which is smaller than the table.
        if (Try(() => file.QueryValues<long?>($"SELECT max(+rowid) FROM {_name}")) is [{ } known]) return known;
        var (found, lost) = (0L, MostRows);
        while (lost - found > 1)
        {
            var middle = found + (lost - found) / 2;
            if (Try(() => file.QueryValues<long>($"SELECT rowid FROM {_name} NOT INDEXED WHERE rowid > ? ORDER BY rowid LIMIT 1", middle)) is [var next] && next > middle) found = next;
            else lost = middle;
        }

        return found + RowsToTry;
    }

    /// <summary>The numbers of the rows behind the first number, up to the last. Where some cannot be read, each half is tried by itself.</summary>
    private IEnumerable<long> FindRows(long behind, long last)
    {
        while (behind < last)
        {
            var (from, to) = (behind, last);
            var rows = Try(() => file.QueryValues<long>($"SELECT rowid FROM {_name} NOT INDEXED WHERE rowid > ? AND rowid <= ? ORDER BY rowid LIMIT {RowsAtOnce}", from, to));
            // What is left of a page may read as the same numbers again.
            if (rows is null || rows.Prepend(from).Zip(rows).Any(pair => pair.Second <= pair.First))
            {
                if (last - behind == 1) yield break;
                var middle = behind + (last - behind) / 2;
                foreach (var row in FindRows(behind, middle)) yield return row;
                behind = middle;
                continue;
            }

            foreach (var row in rows) yield return row;
            if (rows.Count < RowsAtOnce) yield break;
            behind = rows[^1];
        }
    }

    private List<object> ReadRows(long[] rows) => Select("*", rows) switch
    {
        { } records => records,
        // A time that nobody can read costs no notes.
        null when rows.Length == 1 => Select(string.Join(',', file.GetColumnNames(recordType.Name).Except(_times).Select(column => $"\"{column}\"")), rows) ?? [],
        _ => [.. ReadRows(rows[..(rows.Length / 2)]), .. ReadRows(rows[(rows.Length / 2)..])],
    };

    private List<object>? Select(string columns, long[] rows)
    {
        var (placeholders, values) = SQLLiteUtil.GetINConditionValues(rows.Cast<object>());
        return Try(() => file.Query(recordType, $"SELECT {columns} FROM {_name} NOT INDEXED WHERE rowid IN ({placeholders})", values));
    }
}
