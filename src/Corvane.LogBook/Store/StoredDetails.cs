using Corvane.Dives;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Store;

/// <summary>The row of a dive's details, with the times at which its texts were edited.</summary>
internal sealed class StoredDetails : dive_details
{
    /// <summary>See <see cref="SyncV3MetadataDiveDetail"/>.</summary>
    public string? FieldTimeStampJson { get; set; }

    public static List<StoredDetails> Read(DatabaseConnection connection, IEnumerable<string> diveIds) =>
    [
        .. SQLLiteUtil.GetINConditionBatches(diveIds.Distinct()).SelectMany(ids => connection.Query<StoredDetails>(
            $"""
            SELECT dive_details.*, FieldTimeStampJson FROM dive_details
            LEFT JOIN SyncV3MetadataDiveDetail ON Id = DiveId WHERE DiveId IN ({ids.Placeholders})
            """,
            ids.Values)),
    ];

    public DiveLogDetails ToDiveLogDetails() => WithEditTimes(DiveLogMapping.ToDiveLogDetails(this));

    /// <summary>For a dive of the older tables.</summary>
    public DiveLogDetails ToDiveLogDetails(dive_logs summary) => WithEditTimes(DiveLogMapping.ToDiveLogDetails(this, summary));

    private DiveLogDetails WithEditTimes(DiveLogDetails details)
    {
        DiveLogDetailsTimeStampUtil.PopulateTimeStamps(details, FieldTimeStampJson);
        return details;
    }
}
