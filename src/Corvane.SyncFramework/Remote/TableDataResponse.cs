namespace Corvane.SyncFramework;

/// <summary>Rows of a table in the cloud, asked for by their ids.</summary>
/// <param name="Code">0 when they could be read.</param>
public sealed record TableDataResponse<T>(IReadOnlyList<T>? Datas, int Code, string? Message);
