using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

// Whether a file is sound, and the one kind of damage that can be mended.
public static partial class SQLLiteUtil
{
    /// <summary>What an integrity check answers about a sound file.</summary>
    public const string Sound = "ok";

    // A constant of SQLite's C interface that the .NET binding lacks.
    private const int SQLITE_IOERR_CORRUPTFS = 8458;

    /// <param name="Info">What SQLite complains about, line by line, or <see cref="Sound"/>.</param>
    public sealed record PragmaIntegrityResult(NonOrmQueryResult2 QueryResult, string Info);

    /// <summary>
    /// Whether the file itself is at fault, and not a full disk or another program that holds it. A file that ends too early gives a
    /// short read. A page that the disk can't read any more is lost, too: on Windows it is a failed read, elsewhere a damaged file system.
    /// </summary>
    public static bool IsDamage(this SqliteException ex) => ex.SqliteErrorCode is SQLITE_CORRUPT or SQLITE_NOTADB
        || ex.SqliteExtendedErrorCode is SQLITE_IOERR_SHORT_READ or SQLITE_IOERR_CORRUPTFS
        || (OperatingSystem.IsWindows() && ex.SqliteExtendedErrorCode == SQLITE_IOERR_READ);

    /// <summary>Whether another program holds the file.</summary>
    public static bool IsInUse(this SqliteException ex) => ex.SqliteErrorCode is SQLITE_BUSY or SQLITE_LOCKED;

    /// <summary>Whether the rows of the record type's table and the indexes that lead to them are in order.</summary>
    public static bool IsInOrder(this DatabaseConnection connection, Type recordType)
        => connection.NonOrmQuery2($"PRAGMA integrity_check(\"{TableMapping.Of(recordType).TableName}\")").Rows is [Sound];

    /// <summary>Reads the whole file. Throws when it is no database at all.</summary>
    public static PragmaIntegrityResult IntegrityCheck(this DatabaseConnection connection)
    {
        var result = connection.NonOrmQuery2("PRAGMA integrity_check;");
        // SQLite takes what is missing of the last page for zeros.
        if (result.Rows is [Sound] && FileUtil.Find(connection.DatabasePath).Length % connection.QueryValues<int>("PRAGMA page_size")[0] != 0)
            result = new(result.Result, ["The end of the last page is missing."]);
        return new(result, string.Join('\n', result.Rows));
    }

    /// <summary>Checks a file that is not in use: "ok" or "CORRUPT". Where there is none, an empty one is made.</summary>
    public static PragmaIntegrityResult CorruptionCheck(string pathToDatabase)
    {
        List<string?> rows = [];
        try
        {
            using var connection = new DatabaseConnection(pathToDatabase);
            var result = connection.IntegrityCheck();
            if (result.Info == Sound) return result;
            rows = result.QueryResult.Rows;
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            LogManager.Trace($"{pathToDatabase} is damaged: {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }

        return new(new(SQLITE_CORRUPT, rows), "CORRUPT");
    }

    /// <summary>The kind of damage that an integrity check has found. Damage that can't be mended counts as none.</summary>
    public static IntegrityCheckResult GetErrorTypeFromString(string? checkResultText)
        => checkResultText?.Contains("missing from index") is not true ? IntegrityCheckResult.Ok
            : checkResultText.Contains("sqlite_autoindex_") ? IntegrityCheckResult.RowMissingFromAutoIndex
            : IntegrityCheckResult.RowMissingFromIndex;

    /// <summary>The tables whose automatic indexes an integrity check names.</summary>
    public static IReadOnlyList<string> ExtractTableNamesFromIntegrityCheckInfo(string checkResultText)
        => [.. AutoIndexes().Matches(checkResultText).Select(index => index.Groups[1].Value).Distinct()];

    /// <summary>
    /// Builds the record type's table anew. The index of its key may have lost rows and then have let in others with the
    /// same key; of these the first stays.
    /// </summary>
    /// <param name="knownKeys">Selects the keys that other tables have for the same things. Where the index has another key for a row than the row itself, this tells which holds.</param>
    public static (int Collected, int Inserted, int Duplicate) FixMissingRowInIndexTableAutoIndex(this DatabaseConnection connection, Type recordType, string? knownKeys = null)
    {
        var table = TableMapping.Of(recordType);
        var (collected, inserted) = (0, 0);
        connection.RunInTransaction(() =>
        {
            // Read through the damaged index, some rows would be missing.
            connection.Execute($"CREATE TEMP TABLE rescued AS SELECT rowid AS rescued_row, * FROM \"{table.TableName}\" NOT INDEXED");
            if (knownKeys is not null) TakeKeysFromIndex(connection, table, knownKeys);
            collected = connection.QueryValues<int>("SELECT count(*) FROM temp.rescued")[0];
            connection.Execute(table.Drop);
            connection.CreateTable(recordType);
            var columns = SharedColumns(connection, table, "temp", "rescued");
            inserted = connection.Execute($"INSERT OR IGNORE INTO \"{table.TableName}\" ({columns}) SELECT {columns} FROM temp.rescued ORDER BY rescued_row");
            connection.Execute("DROP TABLE temp.rescued");
        });
        return (collected, inserted, collected - inserted);
    }

    private static void TakeKeysFromIndex(DatabaseConnection connection, TableMapping table, string knownKeys) => connection.Execute(
        $"""
        WITH entries AS MATERIALIZED (SELECT rowid AS number, "{table.PrimaryKeyName}" AS name FROM "{table.TableName}" INDEXED BY "sqlite_autoindex_{table.TableName}_1")
        UPDATE temp.rescued SET "{table.PrimaryKeyName}"=entries.name FROM entries
        WHERE entries.number=rescued_row AND entries.name IN ({knownKeys}) AND "{table.PrimaryKeyName}" NOT IN ({knownKeys})
        """);

    [GeneratedRegex("sqlite_autoindex_(.+?)_1")]
    private static partial Regex AutoIndexes();
}
