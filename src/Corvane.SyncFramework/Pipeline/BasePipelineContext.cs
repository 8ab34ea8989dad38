namespace Corvane.SyncFramework;

public abstract class BasePipelineContext : IContext
{
    public PropData PropData { get; set; } = [];
}
