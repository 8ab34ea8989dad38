namespace Corvane.TestKit;

/// <summary>
/// What the cloud keeps for one identity, by kind, such as "dive logs". Each kind has a sync token, which is new after every
/// write: who writes with an old one has not seen what others wrote.
/// </summary>
public sealed class CloudRecords(DatabaseConnection file, string owner, Func<DateTime> utcNow)
{
    /// <summary>The code with which a write with an old token is refused.</summary>
    public const int TokenMismatch = 102;

    private const string Tokens = "sync tokens";

    /// <summary>In the order of their ids.</summary>
    public IReadOnlyList<CloudRecord> All(string kind) => file.Query<CloudRecord>("SELECT * FROM records WHERE Shelf = ? ORDER BY Id", Shelf(kind));

    /// <summary>The records written at that time or later.</summary>
    public IReadOnlyList<CloudRecord> Since(string kind, DateTime time) => [.. All(kind).Where(record => record.Time >= time)];

    public CloudRecord? Find(string kind, string id) => file.Find<CloudRecord>(Key(kind, id));

    /// <summary>The records with these ids, in the same order. Missing ones are left out.</summary>
    public IReadOnlyList<CloudRecord> Find(string kind, IEnumerable<string> ids) => [.. ids.Select(id => Find(kind, id)).OfType<CloudRecord>()];

    public void Put(string kind, string id, object body, object? metadata = null) => file.InsertOrReplace(new CloudRecord
    {
        Key = Key(kind, id),
        Shelf = Shelf(kind),
        Id = id,
        Body = ToText(body),
        Metadata = metadata is null ? "" : ToText(metadata),
        Time = utcNow(),
    });

    public bool Remove(string kind, string id) => file.Delete<CloudRecord>(Key(kind, id)) > 0;

    /// <summary>Answers how many there were.</summary>
    public int Clear(string kind) => file.Execute("DELETE FROM records WHERE Shelf = ?", Shelf(kind));

    /// <summary>The next write of each kind passes for the first.</summary>
    public void ForgetTokens() => Clear(Tokens);

    public string SyncToken(string kind) => Find(Tokens, kind)?.Body ?? NewToken(kind);

    /// <summary>Writes all or nothing, and answers the next token; none when the one given is old. A first write needs none.</summary>
    public string? Write(string kind, string? syncToken, Action write)
    {
        string? next = null;
        file.RunInTransaction(() =>
        {
            if (Find(Tokens, kind) is { } current && current.Body != syncToken) return;
            write();
            next = NewToken(kind);
        });
        return next;
    }

    private static string ToText(object body) => body as string ?? body.ToJson();

    private string NewToken(string kind)
    {
        var token = Guid.NewGuid().ToString("N");
        Put(Tokens, kind, token);
        return token;
    }

    private string Shelf(string kind) => $"{owner}/{kind}";

    private string Key(string kind, string id) => $"{owner}/{kind}/{id}";
}
