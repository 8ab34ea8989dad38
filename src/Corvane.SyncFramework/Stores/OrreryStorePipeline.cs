namespace Corvane.SyncFramework;

/// <summary>
/// A store whose requests go through the steps of a pipeline: one may stamp the records, another keep them. It can itself be a step
/// of another pipeline.
/// </summary>
public sealed class OrreryStorePipeline(OrreryPipeline pipeline) : IOrreryStore, IBehaviour
{
    public EventSubjectController<StoreResult> StoreObserver { get; } = new();

    public EventSubjectController<OrreryPipelineEvent> PipelineEventObserver { get; } = new();

    public OrreryPipeline Pipeline { get; } = pipeline;

    public async Task<StoreResult> CommitAsync(Type subjectType, IReadOnlyList<object> items, params IReadOnlyList<object> otherData)
    {
        ItemsOf(await Commit(subjectType, items, otherData));
        return Publish(new(ActionType.Commit, subjectType, items) { Added = items, Updated = items });
    }

    public async Task<StoreResult> GetAsync(Type subjectType, IReadOnlyList<string>? ids, params IReadOnlyList<object> otherData)
        => Publish(new(ActionType.Get, subjectType, ItemsOf(await Get(subjectType, ids, otherData))));

    public async Task<StoreResult> DeleteAsync(Type subjectType, IReadOnlyList<string> ids, params IReadOnlyList<object> otherData)
    {
        var deleted = ItemsOf(await Delete(subjectType, ids, otherData));
        return Publish(new(ActionType.Delete, subjectType, deleted) { Deleted = deleted });
    }

    /// <summary>None: a pipeline doesn't know what its stores keep.</summary>
    public Task<IReadOnlyList<string>> GetNIds(Type subjectType, params IReadOnlyList<object> otherData) => Task.FromResult<IReadOnlyList<string>>([]);

    public Task<PipelineResponse> Commit(Type subjectType, IReadOnlyList<object> items, params IReadOnlyList<object> otherData)
        => Process<BehaviourCommitAttribute>(ActionType.Commit, new() { SubjectType = subjectType, Items = [.. items], PropData = new(otherData) }, items);

    public Task<PipelineResponse> Get(Type subjectType, IReadOnlyList<string>? ids, params IReadOnlyList<object> otherData)
        => Process<BehaviourGetAttribute>(ActionType.Get, new() { SubjectType = subjectType, Ids = ids?.ToList(), PropData = new(otherData) }, ids ?? []);

    public Task<PipelineResponse> Delete(Type subjectType, IReadOnlyList<string> ids, params IReadOnlyList<object> otherData)
        => Process<BehaviourDeleteAttribute>(ActionType.Delete, new() { SubjectType = subjectType, Ids = [.. ids], PropData = new(otherData) }, ids);

    [BehaviourCommit]
    public Task CommitAsync(CrudContext context, PipeContext messages) => Commit(context.SubjectType, context.Items, [.. context.PropData.Values]);

    [BehaviourGet]
    public Task GetAsync(CrudContext context, PipeContext messages) => Get(context.SubjectType, context.Ids, [.. context.PropData.Values]);

    [BehaviourDelete]
    public Task DeleteAsync(CrudContext context, PipeContext messages) => Delete(context.SubjectType, context.Ids!, [.. context.PropData.Values]);

    /// <summary>A step that has failed is no end for which a store's caller waits.</summary>
    private static List<object> ItemsOf(PipelineResponse response) => response.Messages.FirstOrDefault(message => message.Error) is { } error
        ? throw new InvalidOperationException(error.ToReportString())
        : response.ContextAs<CrudContext>().Items;

    private async Task<PipelineResponse> Process<TOperation>(ActionType action, CrudContext request, IReadOnlyList<object> asked) where TOperation : Attribute
    {
        var steps = Pipeline.Behaviours.Count;
        var progress = new OrreryPipelineEvent(request.SubjectType, typeof(TOperation), ProgressType.Started, CurrentProgress: 0, steps, asked);
        PipelineEventObserver.Invoke(progress);
        var response = await PipelineProcessesAsync.ProcessPipelineOperation(typeof(TOperation), Pipeline, request);
        var items = response.ContextAs<CrudContext>().Items;
        PipelineEventObserver.Invoke(progress with { CurrentProgress = steps, Items = items });
        Publish(new(action, request.SubjectType, items));
        return response;
    }

    private StoreResult Publish(StoreResult result)
    {
        StoreObserver.Invoke(result);
        return result;
    }
}
