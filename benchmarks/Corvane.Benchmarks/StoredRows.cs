using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>The rows that imported dives have become in one table of a log book, to be inserted by hand into another.</summary>
internal sealed class StoredRows(string table, string[] columns, List<object[]> values)
{
    /// <summary>Of all tables that have a row for each dive.</summary>
    public static StoredRows[] Read(string logBook) => [.. new[] { nameof(log_data), nameof(dive_details), nameof(SyncV3MetadataDiveDetail) }.Select(table => Read(logBook, table))];

    /// <summary>Puts these bytes in place of the log of a dive.</summary>
    public void SetLog(int dive, byte[] blob) => values[dive][Array.IndexOf(columns, nameof(log_data.data_bytes_1))] = blob;

    public void Insert(SqliteConnection connection) => Insert(connection, 0, values.Count);

    public void Insert(SqliteConnection connection, int first, int count)
    {
        using var insert = connection.CreateCommand();
        insert.CommandText = $"insert into {table} values ({string.Join(',', columns.Select(column => "$" + column))})";
        SqliteParameter[] parameters = [.. columns.Select(column => insert.Parameters.AddWithValue("$" + column, DBNull.Value))];
        insert.Prepare();
        foreach (var row in values.GetRange(first, count))
        {
            for (var i = 0; i < parameters.Length; i++) parameters[i].Value = row[i];
            insert.ExecuteNonQuery();
        }
    }

    private static StoredRows Read(string logBook, string table)
    {
        using var connection = new SqliteConnection($"Data Source={logBook};Pooling=False");
        connection.Open();
        using var select = connection.CreateCommand();
        select.CommandText = $"select * from {table}";
        using var reader = select.ExecuteReader();
        string[] columns = [.. Enumerable.Range(0, reader.FieldCount).Select(reader.GetName)];
        var values = new List<object[]>();
        while (reader.Read())
        {
            var row = new object[columns.Length];
            reader.GetValues(row);
            values.Add(row);
        }

        return new(table, columns, values);
    }
}
