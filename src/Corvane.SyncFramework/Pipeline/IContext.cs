namespace Corvane.SyncFramework;

/// <summary>What the steps of a pipeline work on.</summary>
public interface IContext
{
    PropData PropData { get; set; }
}
