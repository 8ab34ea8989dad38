namespace Corvane.SyncFramework;

/// <summary>A record that knows its age. Times are Unix seconds; -1 stands for never.</summary>
public interface IOrreryObject
{
    int ModelVersion { get; set; }

    long CreatedAt { get; set; }

    long ModifiedAt { get; set; }
}
