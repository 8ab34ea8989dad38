namespace Corvane.LogBook.DiveSync;

/// <summary>Decides for each deleted dive whether the deletion was the last word about it.</summary>
internal static class DeletionScale
{
    /// <summary>
    /// None when the cloud has not told what it takes to decide; the run's result then says why. What follows for the dives that
    /// live is in <see cref="SyncProcessContext.OutlivedDeletions"/>.
    /// </summary>
    public static Task<WeighedListings?> Weigh(SyncProcessContext context, SyncListing local, SyncListing cloud, CancellationToken cancellation) => throw new NotImplementedException();
}
