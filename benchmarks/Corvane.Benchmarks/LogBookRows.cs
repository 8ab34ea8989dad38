/*
 * Copies the dive rows of one log book into another without the application's store. The
 * constructor reads three whole tables into memory, and Insert writes them to the database at the
 * given path in one transaction, with fresh log blobs in place of those read. The target needs the
 * same tables with the same columns in the same order, and none of the rows yet.
 */
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>All that a log book has of its dives, to be inserted into an empty one by hand.</summary>
internal sealed class LogBookRows
{
    private readonly (string Table, string[] Columns, List<object[]> Values)[] _tables;

    public LogBookRows(string path)
    {
        using var connection = Open(path);
        // The table of logs has to stay first, because Insert puts the blobs into the first entry.
        _tables = [.. new[] { nameof(log_data), nameof(dive_details), nameof(SyncV3MetadataDiveDetail) }.Select(table => Read(connection, table))];
    }

    /// <param name="blobs">The logs, which are compressed anew each time.</param>
    public void Insert(string path, byte[][] blobs)
    {
        var (_, columns, logs) = _tables[0];
        var column = Array.IndexOf(columns, nameof(log_data.data_bytes_1));
        // Changes the rows held in memory: blob i replaces that of row i and stays until the next
        // call. More blobs than rows would throw.
        for (var i = 0; i < blobs.Length; i++) logs[i][column] = blobs[i];
        using var connection = Open(path);
        using var transaction = connection.BeginTransaction();
        // Commands take the connection's open transaction when they are created, so the inserts
        // have to come after BeginTransaction. One commit for all rows avoids a disk sync for
        // each.
        foreach (var table in _tables) Insert(connection, table);
        transaction.Commit();
    }

    private static SqliteConnection Open(string path)
    {
        var connection = new SqliteConnection($"Data Source={path};Pooling=False");
        connection.Open();
        return connection;
    }

    private static (string Table, string[] Columns, List<object[]> Values) Read(SqliteConnection connection, string table)
    {
        using var select = connection.CreateCommand();
        select.CommandText = $"select * from {table}";
        using var reader = select.ExecuteReader();
        string[] columns = [.. Enumerable.Range(0, reader.FieldCount).Select(reader.GetName)];
        var values = new List<object[]>();
        while (reader.Read())
        {
            var row = new object[columns.Length];
            // A NULL arrives as DBNull.Value, which can be bound again as it is when the row is
            // inserted.
            reader.GetValues(row);
            values.Add(row);
        }

        return (table, columns, values);
    }

    private static void Insert(SqliteConnection connection, (string Table, string[] Columns, List<object[]> Values) rows)
    {
        using var insert = connection.CreateCommand();
        // Names no columns and so relies on their order in the table. Columns a and b give "values
        // ($a,$b)".
        insert.CommandText = $"insert into {rows.Table} values ({string.Join(',', rows.Columns.Select(column => "$" + column))})";
        SqliteParameter[] parameters = [.. rows.Columns.Select(column => insert.Parameters.AddWithValue("$" + column, DBNull.Value))];
        // The statement is prepared once, and for each row only the parameter values change.
        insert.Prepare();
        foreach (var values in rows.Values)
        {
            for (var i = 0; i < parameters.Length; i++) parameters[i].Value = values[i];
            insert.ExecuteNonQuery();
        }
    }
}
