namespace Corvane.SyncFramework;

/// <summary>The first step of a store's pipeline: what the cache has need not be read by the others.</summary>
public sealed class CacheFetchBehaviour(OrreryCache cache) : IBehaviour
{
    /// <summary>Whether whole records are asked for by nothing but their ids.</summary>
    internal static bool IsPlain(CrudContext context) => !context.PropData.Values.Any(value => value is FieldQuery or WhereClauses);

    [BehaviourGet]
    public async Task GetAsync(CrudContext context, PipeContext messages)
    {
        if (context.Ids is null || !IsPlain(context)) return;
        var found = await cache.GetAsync(context.SubjectType, context.Ids);
        context.Items.AddRange(found.Items);
        context.Ids = [.. context.Ids.Except(found.NIds)];
    }
}
