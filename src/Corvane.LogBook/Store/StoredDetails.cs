using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>The row of a dive's details, with the times at which its texts were edited.</summary>
internal sealed class StoredDetails : dive_details
{
    /// <summary>See <see cref="SyncV3MetadataDiveDetail"/>.</summary>
    public string? FieldTimeStampJson { get; set; }

    /// <param name="usesIndex">False to look at every row, which is slow, but finds also those that a damaged index has lost.</param>
    public static List<StoredDetails> Read(DatabaseConnection connection, IEnumerable<string> diveIds, bool usesIndex = true)
        => [.. SQLLiteUtil.GetINConditionBatches(diveIds.Distinct()).SelectMany(ids => Read(connection, ids.Values, "dive_details.*", usesIndex))];

    public DiveLogDetails ToDiveLogDetails() => WithEditTimes(DiveLogMapping.ToDiveLogDetails(this));

    /// <summary>For a dive of the older tables.</summary>
    public DiveLogDetails ToDiveLogDetails(dive_logs summary) => WithEditTimes(DiveLogMapping.ToDiveLogDetails(this, summary));

    private static List<StoredDetails> Read(DatabaseConnection connection, object[] diveIds, string columns, bool usesIndex)
    {
        try
        {
            return connection.Query<StoredDetails>(
                $"""
                SELECT {columns}, FieldTimeStampJson FROM dive_details {(usesIndex ? "" : "NOT INDEXED")}
                LEFT JOIN SyncV3MetadataDiveDetail ON Id = DiveId WHERE DiveId IN ({SQLLiteUtil.GetINConditionValues(diveIds).Placeholders})
                """,
                diveIds);
        }
        catch (FormatException) when (diveIds.Length > 1)
        {
            return [.. diveIds.SelectMany(id => Read(connection, [id], columns, usesIndex))];
        }
        catch (FormatException ex)
        {
            // Without the date that nobody can read, the notes are still there.
            LogManager.Trace($"The details of the dive {diveIds[0]} have lost a date: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return Read(connection, diveIds, string.Join(',', connection.GetColumnNames(nameof(dive_details)).Except([nameof(DiveDate), nameof(LastModified)])), usesIndex);
        }
    }

    private DiveLogDetails WithEditTimes(DiveLogDetails details)
    {
        DiveLogDetailsTimeStampUtil.PopulateTimeStamps(details, FieldTimeStampJson);
        return details;
    }
}
