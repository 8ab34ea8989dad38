using System.Text;
using Microsoft.Data.Sqlite;
using SQLitePCL;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>A statement that SQLite has compiled, with its bound values and its current row. Columns count from 0.</summary>
internal sealed class PreparedStatement : IDisposable
{
    private readonly sqlite3 _database;
    private readonly sqlite3_stmt _statement;

    /// <summary>The text that was read last from each column.</summary>
    private readonly Dictionary<int, string> _texts = [];

    public PreparedStatement(sqlite3 database, string sql)
    {
        _database = database;
        Check(sqlite3_prepare_v2(database, sql, out _statement));
    }

    /// <summary>The number that SQLite gave the row inserted last.</summary>
    public long LastRowId => sqlite3_last_insert_rowid(_database);

    public int ColumnCount => sqlite3_column_count(_statement);

    /// <summary>Goes to the next row; false when there is none.</summary>
    public bool Step()
    {
        var result = sqlite3_step(_statement);
        if (result == SQLITE_ROW) return true;
        Check(result);
        return false;
    }

    /// <summary>Runs to the end, and is then ready for other values; answers how many rows were written or deleted.</summary>
    public int Execute()
    {
        var before = sqlite3_total_changes(_database);
        while (Step())
        {
        }

        Check(sqlite3_reset(_statement));
        return sqlite3_total_changes(_database) - before;
    }

    /// <summary>Ends the run. Only then does SQLite let go of the file, and of the values bound.</summary>
    public void Reset()
    {
        // This returns the error of the run once more, which has been thrown already.
        _ = sqlite3_reset(_statement);
        _ = sqlite3_clear_bindings(_statement);
    }

    public void Bind(object?[] values)
    {
        for (var i = 0; i < values.Length; i++)
        {
            if (values[i] is { } value) StoredType.Of(value.GetType()).BindObject(this, i, value);
            else BindNull(i);
        }
    }

    public void BindNull(int column) => Check(sqlite3_bind_null(_statement, column + 1));

    public void Bind(int column, int value) => Check(sqlite3_bind_int(_statement, column + 1, value));

    public void Bind(int column, long value) => Check(sqlite3_bind_int64(_statement, column + 1, value));

    public void Bind(int column, double value) => Check(sqlite3_bind_double(_statement, column + 1, value));

    public void Bind(int column, string value) => Check(sqlite3_bind_text(_statement, column + 1, value));

    public void BindText(int column, ReadOnlySpan<byte> utf8) => Check(sqlite3_bind_text(_statement, column + 1, utf8));

    public void Bind(int column, byte[] value) => Check(sqlite3_bind_blob(_statement, column + 1, value));

    public string ColumnName(int column) => sqlite3_column_name(_statement, column).utf8_to_string();

    public bool IsNull(int column) => sqlite3_column_type(_statement, column) == SQLITE_NULL;

    public bool IsText(int column) => sqlite3_column_type(_statement, column) == SQLITE_TEXT;

    public int Int(int column) => sqlite3_column_int(_statement, column);

    public long Long(int column) => sqlite3_column_int64(_statement, column);

    public double Double(int column) => sqlite3_column_double(_statement, column);

    /// <summary>Returns the same string when a row repeats the text of the row before, as many do. That saves memory.</summary>
    public string? Text(int column)
    {
        if (IsNull(column)) return null;
        var text = sqlite3_column_blob(_statement, column);
        return _texts.TryGetValue(column, out var last) && Ascii.Equals(text, last) ? last : _texts[column] = Encoding.UTF8.GetString(text);
    }

    public byte[]? Blob(int column) => IsNull(column) ? null : sqlite3_column_blob(_statement, column).ToArray();

    public void Dispose() => _statement.Dispose();

    private void Check(int result) => SqliteException.ThrowExceptionForRC(result, _database);
}
