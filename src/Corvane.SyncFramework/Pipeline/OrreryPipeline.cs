namespace Corvane.SyncFramework;

/// <summary>An ordered list of steps, which any number of operations may go through at once. See <see cref="PipelineProcessesAsync"/>.</summary>
public sealed class OrreryPipeline(params IEnumerable<IBehaviour> behaviours)
{
    /// <summary>Names the pipeline in its messages.</summary>
    public string Id { get; set; } = Guid.NewGuid().ToString();

    public IList<IBehaviour> Behaviours { get; } = [.. behaviours];

    /// <summary>As many records as the steps work on at a time.</summary>
    public int BatchSize { get; set; } = int.MaxValue;

    /// <summary>As many batches of an operation run at once.</summary>
    public int SequentialBatchSize { get; set; } = 1;

    /// <summary>A reported error ends the phase in which it was reported.</summary>
    public bool TerminateOnMessageError { get; set; }

    /// <summary>A failure before or after the batches ends the whole operation.</summary>
    public bool TerminateOnException { get; set; }
}
