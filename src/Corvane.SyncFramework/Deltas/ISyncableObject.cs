namespace Corvane.SyncFramework;

/// <summary>A record that is synced field by field.</summary>
public interface ISyncableObject
{
    /// <summary>When each field was last changed.</summary>
    TimestampsDelta UnixTimeStamps { get; set; }
}
