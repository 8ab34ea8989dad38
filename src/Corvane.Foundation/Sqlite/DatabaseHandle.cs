using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>One opening of a database file, with the statements prepared on it. Runs one statement at a time.</summary>
internal sealed class DatabaseHandle : IDisposable
{
    /// <summary>Id lists of every length make new texts, so not all statements can be kept.</summary>
    private const int MostStatements = 64;

    private readonly Lock _use = new();
    private readonly SqliteConnection _connection;
    private readonly Dictionary<string, PreparedStatement> _statements = [];
    private bool _closed;

    static DatabaseHandle()
    {
        SQLitePCL.Batteries_V2.Init();
        // Counting the memory in use makes threads that read at the same time wait for each other.
        _ = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
    }

    public DatabaseHandle(string path, SqliteOpenMode mode)
    {
        _connection = Open(path, mode);
        FilePath = _connection.DataSource;

        // A large transaction would write pages early, and shut readers out until its end.
        Execute("pragma cache_spill=off");
        // The file may come from anywhere: its views and triggers may only compute.
        Execute("pragma trusted_schema=off");
    }

    /// <summary>The file as SQLite knows it: one name, however the path was written.</summary>
    public string FilePath { get; }

    public bool InTransaction => !_closed && sqlite3_get_autocommit(_connection.Handle) == 0;

    public T Run<T>(string sql, Func<PreparedStatement, T> use)
    {
        lock (_use)
        {
            ObjectDisposedException.ThrowIf(_closed, typeof(DatabaseConnection));
            var statement = Prepare(sql);
            try
            {
                return use(statement);
            }
            finally
            {
                statement.Reset();
            }
        }
    }

    public int Execute(string sql) => Run(sql, statement => statement.Execute());

    public void BackUpTo(string path)
    {
        lock (_use)
        {
            using var copy = Open(path, SqliteOpenMode.ReadWriteCreate);
            // A program that is writing much is worth the wait.
            _ = sqlite3_busy_timeout(_connection.Handle, 30_000);
            _connection.BackupDatabase(copy);
        }
    }

    /// <summary>Waits for the running statement. An open transaction is rolled back.</summary>
    public void Dispose()
    {
        lock (_use)
        {
            _closed = true;
            ForgetStatements();
            _connection.Dispose();
        }
    }

    private static SqliteConnection Open(string path, SqliteOpenMode mode)
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = path, Mode = mode, Pooling = false }.ToString());
        try
        {
            connection.Open();
            _ = sqlite3_busy_timeout(connection.Handle, 1000);
            return connection;
        }
        catch (SqliteException ex)
        {
            connection.Dispose();
            throw new SqliteException($"Could not open database file: {path} ({ex.SqliteErrorCode})", ex.SqliteErrorCode, ex.SqliteExtendedErrorCode);
        }
    }

    private PreparedStatement Prepare(string sql)
    {
        if (_statements.TryGetValue(sql, out var statement)) return statement;
        if (_statements.Count == MostStatements) ForgetStatements();
        return _statements[sql] = new PreparedStatement(_connection.Handle!, sql);
    }

    private void ForgetStatements()
    {
        foreach (var statement in _statements.Values) statement.Dispose();
        _statements.Clear();
    }
}
