namespace Corvane.SyncFramework;

/// <summary>
/// Keeps records of any types, by the ids that <see cref="OrreryId"/> tells. Other data are for the store: each takes those of which
/// it knows the type, such as <see cref="WhereClauses"/>.
/// </summary>
public interface IOrreryStore
{
    EventSubjectController<StoreResult> StoreObserver { get; }

    /// <summary>Stores the records in the place of those with the same ids.</summary>
    Task<StoreResult> CommitAsync(Type subjectType, IReadOnlyList<object> items, params IReadOnlyList<object> otherData);

    /// <param name="ids">None stands for all records of the type.</param>
    Task<StoreResult> GetAsync(Type subjectType, IReadOnlyList<string>? ids, params IReadOnlyList<object> otherData);

    Task<StoreResult> DeleteAsync(Type subjectType, IReadOnlyList<string> ids, params IReadOnlyList<object> otherData);

    Task<IReadOnlyList<string>> GetNIds(Type subjectType, params IReadOnlyList<object> otherData);
}
