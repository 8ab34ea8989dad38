namespace Corvane.Foundation;

// Records in and out of tables. Values stand as "?" in a statement and are bound in their order.
public sealed partial class DatabaseConnection
{
    /// <summary>Creates the record type's table with its indexes, or adds the columns that an older table lacks.</summary>
    /// <param name="mendsNames">Puts misspelt names right, as <see cref="TableMapping.FindMisspelt"/> has them.</param>
    public void CreateTable(Type recordType, bool mendsNames = true)
    {
        var table = TableMapping.Of(recordType);
        RunInTransaction(() =>
        {
            foreach (var (wrong, right) in mendsNames ? table.FindMisspelt(this.GetColumnNames(table.TableName)) : [])
                Execute($"alter table \"{table.TableName}\" rename column \"{wrong}\" to \"{right}\"");
            var existing = this.GetColumnNames(table.TableName).ToHashSet(StringComparer.OrdinalIgnoreCase);
            IEnumerable<string> changes = existing.Count == 0
                ? [table.Create]
                : table.Columns.Where(column => !existing.Contains(column.Name)).Select(table.AddColumn);
            foreach (var change in changes.Concat(table.CreateIndexes)) Execute(change);
        });
    }

    public void CreateTable<T>() where T : class => CreateTable(typeof(T));

    public void DropTable<T>() where T : class => Execute(TableMapping.Of(typeof(T)).Drop);

    /// <summary>Runs a statement that writes, and answers how many rows it wrote or deleted.</summary>
    public int Execute(string sql, params object?[] values) => Write(sql, statement =>
    {
        statement.Bind(values);
        return statement.Execute();
    });

    /// <summary>Each column of a row goes to the property of exactly its name; other properties stay as the record was made.</summary>
    public List<T> Query<T>(string sql, params object?[] values) where T : class => Query<T>(typeof(T), sql, values);

    public List<object> Query(Type recordType, string sql, params object?[] values) => Query<object>(recordType, sql, values);

    /// <summary>The first column of each row.</summary>
    public List<T?> QueryValues<T>(string sql, params object?[] values) => Read(sql, statement =>
    {
        var stored = (StoredType<T>)StoredType.Of(typeof(T));
        var column = new List<T?>();
        statement.Bind(values);
        while (statement.Step()) column.Add(stored.Read(statement, 0));
        return column;
    });

    /// <summary>The record with this key, if there is one; of a table without a key its first record.</summary>
    public T? Find<T>(object key) where T : class
    {
        var table = TableMapping.Of(typeof(T));
        return Query<T>(table.Find, table.PrimaryKey is null ? [] : [key]).FirstOrDefault();
    }

    public int Delete<T>(object key) where T : class => Execute(TableMapping.Of(typeof(T)).Delete, key);

    public void Insert(object record) => Write([record], table => table.Insert);

    /// <summary>Replaces the whole row that has the same key, or the same value in a unique index.</summary>
    public void InsertOrReplace(object record) => Write([record], table => table.InsertOrReplace);

    /// <summary>Inserts all the records, which are of one type, or none.</summary>
    public int InsertAll(IEnumerable<object> records) => WriteAll(records, table => table.Insert);

    public int InsertOrReplaceAll(IEnumerable<object> records) => WriteAll(records, table => table.InsertOrReplace);

    /// <summary>A row with the same key keeps the columns that the record type lacks: a later version may have added them.</summary>
    public int InsertOrUpdateAll(IEnumerable<object> records) => WriteAll(records, table => table.InsertOrUpdate);

    private List<T> Query<T>(Type recordType, string sql, object?[] values) where T : class => Read(sql, statement =>
    {
        var table = TableMapping.Of(recordType);
        var records = new List<T>();
        statement.Bind(values);
        if (!statement.Step()) return records;
        // Only after the first step are the columns those of the table as it is now.
        var columns = table.ColumnsOf(statement);
        do
        {
            var record = table.NewRecord();
            for (var i = 0; i < columns.Length; i++) columns[i]?.Read(statement, i, record);
            records.Add((T)record);
        }
        while (statement.Step());
        return records;
    });

    private int WriteAll(IEnumerable<object> records, Func<TableMapping, InsertStatement> form)
    {
        // Made before the transaction begins, because making them may itself read from the file.
        object[] all = [.. records];
        var written = 0;
        if (all.Length > 0) RunInTransaction(() => written = Write(all, form));
        return written;
    }

    private int Write(object[] records, Func<TableMapping, InsertStatement> form)
    {
        var table = TableMapping.Of(records[0].GetType());
        var (text, columns) = form(table);
        return Write(text, statement =>
        {
            foreach (var record in records)
            {
                for (var i = 0; i < columns.Length; i++) columns[i].Bind(statement, i, record);
                statement.Execute();
                table.AutoIncrement?.SetNumber(record, statement.LastRowId);
            }

            return records.Length;
        });
    }
}
