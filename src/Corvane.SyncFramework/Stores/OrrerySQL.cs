namespace Corvane.SyncFramework;

/// <summary>
/// Keeps records in the tables of a SQLite file. Its work belongs to the transaction that its caller is in, if any, and fails the
/// caller when it fails.
/// </summary>
public sealed class OrrerySQL : ITransactionalStore
{
    private readonly Func<DatabaseConnection> _getConnection;

    public OrrerySQL(DatabaseConnection connection) => _getConnection = () => connection;

    /// <summary>Follows the diver from one account's file to the next.</summary>
    public OrrerySQL(SQLiteConnectionReference reference) => _getConnection = () => reference.Connection ?? throw new InvalidOperationException("No file is open.");

    public EventSubjectController<StoreResult> StoreObserver { get; } = new();

    /// <summary>Creates the tables of these record types where they are missing.</summary>
    public static void EnsureTables(DatabaseConnection connection, params IEnumerable<Type> recordTypes)
    {
        foreach (var type in recordTypes) connection.CreateTable(type);
    }

    public async Task<StoreResult> CommitAsync(Type subjectType, IReadOnlyList<object> items, params IReadOnlyList<object> otherData)
    {
        var known = new HashSet<string>();
        await Run(connection => connection.RunInTransaction(() =>
        {
            known.UnionWith(connection.FindKeys(subjectType, items.Select(OrreryId.Value)));
            connection.InsertOrReplaceAll(items);
        }));
        var isKnown = items.ToLookup(item => known.Contains(OrreryId.Value(item)));
        var result = new StoreResult(ActionType.Commit, subjectType, items) { Added = [.. isKnown[false]], Updated = [.. isKnown[true]] };
        StoreObserver.Invoke(result);
        return result;
    }

    public async Task<StoreResult> GetAsync(Type subjectType, IReadOnlyList<string>? ids, params IReadOnlyList<object> otherData)
    {
        var select = "SELECT " + (otherData.OfType<FieldQuery>().FirstOrDefault() ?? new()).GetSelect();
        var where = otherData.OfType<WhereClauses>().FirstOrDefault() is { Clauses.Count: > 0 } clauses ? clauses : null;
        var items = new List<object>();
        await Run(connection =>
        {
            if (ids is null)
            {
                var all = $"{select} FROM \"{TableMapping.Of(subjectType).TableName}\"";
                items.AddRange(connection.Query(subjectType, where is null ? all : $"{all} WHERE {where.GetWhere()}", [.. where?.Values ?? []]));
                return;
            }

            foreach (var (_, condition, keys) in RowsByKey.Conditions(subjectType, ids))
                items.AddRange(connection.Query(subjectType, select + condition + (where is null ? "" : $" AND {where.GetWhere()}"), [.. keys, .. where?.Values ?? []]));
        });
        return new(ActionType.Get, subjectType, items);
    }

    public async Task<StoreResult> DeleteAsync(Type subjectType, IReadOnlyList<string> ids, params IReadOnlyList<object> otherData)
    {
        var deleted = new List<object>();
        await Run(connection => connection.RunInTransaction(() =>
        {
            foreach (var (_, condition, keys) in RowsByKey.Conditions(subjectType, ids)) deleted.AddRange(connection.Query(subjectType, "SELECT *" + condition, keys));
            connection.DeleteAll(subjectType, ids);
        }));
        return new(ActionType.Delete, subjectType, deleted) { Deleted = deleted };
    }

    public async Task<IReadOnlyList<string>> GetNIds(Type subjectType, params IReadOnlyList<object> otherData)
        => (await GetAsync(subjectType, ids: null, otherData)).NIds;

    public Task RunInTransaction(Func<IOrreryStore, Task> work)
    {
        var connection = _getConnection();
        return connection.RunInTransaction(() => work(new OrrerySQL(connection)));
    }

    private Task Run(Action<DatabaseConnection> work)
    {
        var connection = _getConnection();
        return Task.Run(() => work(connection));
    }
}
