namespace Corvane.LogBook.DiveSync;

/// <summary>Lists what both sides have.</summary>
internal static class V4SyncGetMetaData
{
    /// <summary>None when the cloud has not told everything; the run's result then says why.</summary>
    public static Task<CloudListing?> GatherRemoteData(SyncProcessContext context, CancellationToken cancellation) => throw new NotImplementedException();

    /// <summary>The log book's side. Dives that are never synced are left out, but not their deletions.</summary>
    public static Task<SyncListing> GetLocalData(SyncProcessContext context) => throw new NotImplementedException();
}
