namespace Corvane.SyncFramework;

/// <summary>A pipeline of the sync, which tells when it begins and when it is done.</summary>
public sealed class SyncTable(OrreryPipeline pipeline)
{
    public EventSubjectController<OrreryPipelineEvent> Observer { get; } = new();

    public OrreryPipeline Pipeline { get; } = pipeline;

    /// <typeparam name="TOperation">Its mark, such as <see cref="BehaviourGetAttribute"/>.</typeparam>
    public async Task<PipelineResponse> Sync<TOperation>(SyncOpData data) where TOperation : Attribute
    {
        var steps = Pipeline.Behaviours.Count;
        var progress = new OrreryPipelineEvent(data.SubjectType, typeof(TOperation), ProgressType.Started, CurrentProgress: 0, steps, Items: null);
        Observer.Invoke(progress);
        var response = await PipelineProcessesAsync.ProcessPipelineOperation(typeof(TOperation), Pipeline, data);
        Observer.Invoke(progress with { CurrentProgress = steps, Items = response.ContextAs<SyncOpData>().Items });
        return response;
    }
}
