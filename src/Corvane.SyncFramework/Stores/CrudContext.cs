namespace Corvane.SyncFramework;

/// <summary>One request to a store on its way through a pipeline. Its lists can be replaced, so that a large one can be cut into batches.</summary>
public sealed class CrudContext : BasePipelineContext, IItems
{
    public Type SubjectType { get; set; } = typeof(object);

    /// <summary>The records that are stored, or that the steps have read or deleted.</summary>
    public List<object> Items { get; set; } = [];

    /// <summary>None stands for all records of the type.</summary>
    public List<string>? Ids { get; set; } = [];

    IReadOnlyList<object> IItems.Items => Items;

    IReadOnlyList<string>? IItems.Ids => Ids;
}
