namespace Corvane.SyncFramework;

/// <summary>Rows of a table in the cloud.</summary>
/// <param name="ErrorCode">0 when they could be read.</param>
/// <param name="NextToken">With which the next page is asked for; empty on the last one.</param>
public sealed record QueryResponse<T>(int ErrorCode, string? ErrorMessage, int Count, IReadOnlyList<T>? Items, string? Exception, string? NextToken);
