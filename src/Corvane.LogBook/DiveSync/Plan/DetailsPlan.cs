namespace Corvane.LogBook.DiveSync;

/// <summary>What has to happen with the details of a dive, and the times that say so. The earliest time stands for none.</summary>
/// <param name="LocalTime">Of the local record.</param>
/// <param name="CloudTime">Of the cloud's record.</param>
/// <param name="LastEdit">Of any text, here.</param>
internal readonly record struct DetailsPlan(
    string DiveId, DetailsPlan.SyncPlan Plan, bool SyncMetaUpload, bool DetailChangedUpload, DateTime LocalTime, DateTime CloudTime, DateTime LastEdit, DateTime LastKnownSyncTime)
{
    /// <summary>Where the details have to be written.</summary>
    [Flags]
    public enum SyncPlan
    {
        NoChange = 0,
        ToLocal = 1,
        ToCloud = 2,
        ToBoth = ToLocal | ToCloud,
    }

    /// <summary>The reasons, for the report.</summary>
    public string ToReport() => new
    {
        syncMetaUpload = SyncMetaUpload,
        detailChangedUpload = DetailChangedUpload,
        updateToCloud = Plan.HasFlag(SyncPlan.ToCloud),
        updateFromCloud = Plan != SyncPlan.NoChange,
        localDetailsLMST = LocalTime,
        cloudDetailMetaLMST = CloudTime,
        localDetailsLMC = LastEdit,
        lastKnownSyncTime = LastKnownSyncTime,
    }.ToJson();
}
