namespace Corvane.SyncFramework;

/// <summary>Has a store read these columns alone.</summary>
public sealed record FieldQuery(params IReadOnlyList<string> Fields)
{
    public string GetSelect() => Fields.Count == 0 ? "*" : string.Join(',', Fields);
}
