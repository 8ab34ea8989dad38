namespace Corvane.SyncFramework;

/// <summary>Has a store read only the records that fulfil all of these conditions.</summary>
/// <param name="Clauses">Conditions in SQL, with "?" for each value.</param>
public sealed record WhereClauses(params IReadOnlyList<string> Clauses)
{
    /// <summary>What stands for the "?", in their order.</summary>
    public IReadOnlyList<object> Values { get; init; } = [];

    public string GetWhere() => string.Join(" AND ", Clauses);
}
