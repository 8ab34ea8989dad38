namespace Corvane.LogBook.DiveSync;

/// <summary>Proposes what has to move for both sides to have the same.</summary>
internal static class V4SyncPlanner
{
    /// <exception cref="ArgumentException">A side has a dive twice.</exception>
    public static void PlanSyncWithContext(SyncProcessContext context, WeighedListings listings) => throw new NotImplementedException();
}
