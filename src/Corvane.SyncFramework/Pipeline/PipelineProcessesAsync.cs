using Corvane.SyncFramework.Orrery;

namespace Corvane.SyncFramework;

/// <summary>Runs the operations of pipelines: first what its steps do with the whole, then the batches, then again the whole.</summary>
public static class PipelineProcessesAsync
{
    private static readonly Type[] OutsideBatches = [typeof(PreBatchBehaviourAttribute), typeof(PostBatchBehaviourAttribute)];

    /// <param name="operation">The mark of the methods that take part: <see cref="BehaviourCommitAttribute"/>, for example.</param>
    public static async Task<PipelineResponse> ProcessPipelineOperation(Type operation, OrreryPipeline pipeline, IContext context)
    {
        var messages = new PipeContext { PipelineId = pipeline.Id };
        await ProcessPhase([operation, typeof(PreBatchBehaviourAttribute)], pipeline, context, messages);
        if (BatchFactory.CreateBatches(context, pipeline.BatchSize) is not { Count: > 0 } batches) batches = [context];
        foreach (var batchMessages in await ProcessBatches(operation, pipeline, batches)) messages.Messages.AddRange(batchMessages.Messages);
        context = BatchFactory.Merge(context, batches);
        await ProcessPhase([operation, typeof(PostBatchBehaviourAttribute)], pipeline, context, messages);
        return new(context, messages.Messages);
    }

    private static async Task ProcessPhase(Type[] marks, OrreryPipeline pipeline, IContext context, PipeContext messages)
    {
        try
        {
            foreach (var behaviour in pipeline.Behaviours)
            {
                messages.CurrentBehaviourType = behaviour.GetType();
                await Execute(behaviour, marks, [], pipeline, context, messages);
                await Execute(behaviour, [.. marks, typeof(BehaviourDoAttribute)], [], pipeline, context, messages);
            }
        }
        catch (Exception ex)
        {
            // By an error the caller knows that something is missing. One that was reported has told it already.
            if (messages.Messages.Exists(message => message.Error)) messages.AddMessage(ex.Message, code: -1);
            else messages.AddError(code: -1, ex.Message);
            OrreryLog.Error($"ERROR: OrreryPipeline: Error in {pipeline.GetType().Name}: {ex.Message}\n------------- Stack Trace next error -------------");
            OrreryLog.Error(ex.ToString());
            if (pipeline.TerminateOnException) throw;
        }
    }

    /// <summary>Begins the batches in their order, on worker threads, and ends with the last one. Answers what each has reported.</summary>
    private static async Task<IReadOnlyList<PipeContext>> ProcessBatches(Type operation, OrreryPipeline pipeline, IReadOnlyList<IContext> batches)
    {
        using var free = new SemaphoreSlim(Math.Max(1, pipeline.SequentialBatchSize));
        var running = new List<Task<PipeContext>>();
        foreach (var batch in batches)
        {
            await free.WaitAsync();
            running.Add(Task.Run(async () =>
            {
                try
                {
                    var messages = new PipeContext { PipelineId = pipeline.Id };
                    await ProcessBatch(operation, pipeline, batch, messages);
                    return messages;
                }
                finally
                {
                    free.Release();
                }
            }));
        }

        return await Task.WhenAll(running);
    }

    /// <summary>A failure ends this batch and no other. Its message is an error, by which the caller knows that something is missing.</summary>
    private static async Task ProcessBatch(Type operation, OrreryPipeline pipeline, IContext context, PipeContext messages)
    {
        try
        {
            foreach (var behaviour in pipeline.Behaviours)
            {
                messages.CurrentBehaviourType = behaviour.GetType();
                await Execute(behaviour, [operation], OutsideBatches, pipeline, context, messages);
                await Execute(behaviour, [typeof(BehaviourDoAttribute)], OutsideBatches, pipeline, context, messages);
            }
        }
        catch (Exception ex)
        {
            messages.AddError(code: -1, ex.Message);
            OrreryLog.Error($"ERROR: OrreryPipeline: Critical Error in {pipeline.GetType().Name}: {ex.Message}\n------------- Stack Trace Below -------------");
            OrreryLog.Error(ex.ToString());
        }
    }

    /// <summary>Calls the behaviour's first method with these marks and none of the others, if there is one.</summary>
    private static async Task Execute(IBehaviour behaviour, Type[] marks, Type[] others, OrreryPipeline pipeline, IContext context, PipeContext messages)
    {
        if (BehaviourMethods.Find(behaviour, marks, others) is not { } method) return;
        OrreryLog.Spam($"Pipeline.Execute.Invoke {behaviour.GetType().Name}.{method.Name}");
        await method.Call(behaviour, context, messages);
        if (pipeline.TerminateOnMessageError && messages.Messages.Find(message => message.Error) is { } error)
            throw new InvalidOperationException($"OrreryPipeline Critical in {error.Type}: {error.Description}\n{error.StackTrace}");
    }
}
