using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Records that a run is going to move to one side. Whoever fills it sets the lists; none is changed afterwards.</summary>
internal sealed class SyncDataResource
{
    public IReadOnlyList<SyncV3Metadata>? DiveLogMetas { get; set; }
    public IReadOnlyList<SyncV3Metadata>? DetailsMetas { get; set; }
    public IReadOnlyList<SyncV3Metadata>? DeletesMetas { get; set; }
}
