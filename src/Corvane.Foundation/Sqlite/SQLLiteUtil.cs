using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>Work on whole tables rather than on records. Table names come from record types, and all values are bound.</summary>
public static partial class SQLLiteUtil
{
    /// <summary>The most values that one statement binds.</summary>
    public const int MostBoundValues = 999;

    /// <param name="Result">SQLite's code for the end of the reading: 101 after the last row, 1 after an error.</param>
    /// <param name="Rows">The first column of each row.</param>
    public sealed record NonOrmQueryResult2(int Result, List<string?> Rows);

    /// <summary>Reads a damaged file as far as it can. Throws when it can't even begin, and on any error but damage.</summary>
    public static NonOrmQueryResult2 NonOrmQuery2(this DatabaseConnection connection, string sql) => connection.Read(sql, statement =>
    {
        var rows = new List<string?>();
        try
        {
            while (statement.Step()) rows.Add(statement.Text(0));
            return new NonOrmQueryResult2(SQLITE_DONE, rows);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            LogManager.Trace($"Query execution failed: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return new NonOrmQueryResult2(SQLITE_ERROR, rows);
        }
    });

    public static bool DoesTableExist(this DatabaseConnection connection, string tableName)
        => connection.QueryValues<string>("SELECT name FROM sqlite_master WHERE type='table' AND name=?", tableName).Count > 0;

    public static bool DoesTableExist<T>(this DatabaseConnection connection) => DoesTableExist(connection, TableMapping.Of(typeof(T)).TableName);

    /// <summary>The columns in the order of the table; none when there is no such table.</summary>
    public static List<string> GetColumnNames(this DatabaseConnection connection, string tableName)
        => GetColumnNamesFromAttachedDb(connection, tableName, "main");

    public static List<string> GetColumnNamesFromAttachedDb(this DatabaseConnection connection, string tableName, string attachedName)
        => connection.QueryValues<string>("SELECT name FROM pragma_table_info(?, ?)", tableName, attachedName)!;

    /// <summary>The name of the record type's key property, if it has one.</summary>
    public static string? GetPrimaryKey(Type recordType) => TableMapping.Of(recordType).PrimaryKey?.PropertyName;

    public static string? GetPrimaryKey<T>() => GetPrimaryKey(typeof(T));

    /// <summary>Returns the exception of a failure instead of throwing it.</summary>
    public static Exception? GetRowCountFromTable(this DatabaseConnection connection, string tableName, out int count)
    {
        var query = $"SELECT COUNT(*) FROM {tableName}";
        try
        {
            count = connection.QueryValues<int>(query)[0];
            return null;
        }
        catch (SqliteException ex)
        {
            LogManager.Trace($"Error getting row count from table {tableName}\n{query}\n{ex}", LogManager.LOGLEVEL.ERROR);
            count = 0;
            return ex;
        }
    }

    /// <summary>Whether more than half of the file is free space.</summary>
    public static bool IsMostlyFree(this DatabaseConnection connection)
        => connection.QueryValues<int>("PRAGMA freelist_count")[0] > connection.QueryValues<int>("PRAGMA page_count")[0] / 2;

    /// <summary>Gives free space back to the disk. Answers SQLite's code, 101 when it went well: nothing is lost when it did not.</summary>
    public static int Vacuum(this DatabaseConnection connection)
    {
        try
        {
            connection.Execute("VACUUM;");
            return SQLITE_DONE;
        }
        catch (SqliteException ex)
        {
            return ex.SqliteErrorCode;
        }
    }

    /// <summary>The inside of an IN condition with its values. No values stand for one empty text, so that the condition is whole.</summary>
    public static (string Placeholders, object[] Values) GetINConditionValues(IEnumerable<object>? values)
    {
        var bound = values?.ToArray() is { Length: > 0 } some ? some : [""];
        return (string.Join(',', Enumerable.Repeat('?', bound.Length)), bound);
    }

    /// <summary>Splits any number of values, in their order, into IN conditions that are each short enough for a statement.</summary>
    public static IEnumerable<(string Placeholders, object[] Values)> GetINConditionBatches(IEnumerable<object> values)
        => values.Chunk(MostBoundValues).Select(GetINConditionValues);

    /// <summary>Does the work in one transaction, in which the tables of the other file are at hand as "import.TABLE".</summary>
    public static T AttachImportDatabase<T>(this DatabaseConnection connection, string fromFilePath, Func<T> work)
    {
        using var source = new DatabaseConnection(fromFilePath, SqliteOpenMode.ReadOnly);
        // SQLite cannot detach a file that the open transaction has read, but closing a connection always detaches.
        using var target = new DatabaseConnection(connection.DatabasePath);
        return source.Gate.Read(() =>
        {
            using var unit = target.BeginTransaction();
            target.Execute("ATTACH DATABASE ? AS 'import'", source.DatabasePath);
            var result = work();
            unit.Commit();
            return result;
        });
    }

    /// <summary>
    /// Copies the record type's table, or its rows with these ids, from another file over the rows with the same key.
    /// Answers the ids asked for, or else all that the other file holds.
    /// </summary>
    public static IReadOnlyList<string> CopyExternalTable<T>(
        string fromFilePath, DatabaseConnection toConnection, string idKey, IReadOnlyList<string>? ids = null)
        => toConnection.AttachImportDatabase(fromFilePath, () => toConnection.CopyImportTable(typeof(T), idKey, ids));

    /// <summary>
    /// Does what <see cref="CopyExternalTable"/> does, within <see cref="AttachImportDatabase"/>. Only columns that both tables
    /// have are copied; rows that SQLite numbers get new numbers.
    /// </summary>
    /// <param name="orIgnore">Keeps rows that are there already, instead of replacing them.</param>
    public static IReadOnlyList<string> CopyImportTable(
        this DatabaseConnection connection, Type recordType, string idKey, IReadOnlyList<string>? ids = null, bool orIgnore = false)
    {
        var table = TableMapping.Of(recordType);
        var columns = SharedColumns(connection, table, "import", table.TableName);
        if (columns.Length == 0) return [];
        var copy = $"INSERT OR {(orIgnore ? "IGNORE" : "REPLACE")} INTO main.\"{table.TableName}\" ({columns}) SELECT {columns} FROM import.\"{table.TableName}\"";
        if (ids is not { Count: > 0 })
        {
            connection.Execute(copy);
            return connection.QueryValues<string>($"SELECT \"{idKey}\" FROM import.\"{table.TableName}\"").OfType<string>().ToList();
        }

        foreach (var (placeholders, values) in GetINConditionBatches(ids))
            connection.Execute($"{copy} WHERE \"{idKey}\" IN ({placeholders})", values);
        return ids;
    }

    /// <summary>The columns, in their order in the other table, that the record type's table has too.</summary>
    private static string SharedColumns(DatabaseConnection connection, TableMapping table, string attachedName, string otherTableName)
    {
        var known = connection.GetColumnNames(table.TableName).ToHashSet(StringComparer.OrdinalIgnoreCase);
        if (table.AutoIncrement is { } number) known.Remove(number.Name);
        return string.Join(',', connection.GetColumnNamesFromAttachedDb(otherTableName, attachedName).Where(known.Contains).Select(name => $"\"{name}\""));
    }
}
