namespace Corvane.SyncFramework;

/// <summary>Something that happened to records.</summary>
public interface IEvent
{
    /// <summary>The type of these records.</summary>
    Type? TypeSubject { get; }
}
