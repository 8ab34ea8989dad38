namespace Corvane.LogBook.Store;

/// <summary>What became of logs that were stored together: each source is stored, or there is an error that says why not.</summary>
/// <param name="Ids">The dives stored, in the order of their sources.</param>
public sealed record LogImport<TSource>(IReadOnlyList<string> Ids, IReadOnlyList<(TSource Source, Exception Error)> Failures);
