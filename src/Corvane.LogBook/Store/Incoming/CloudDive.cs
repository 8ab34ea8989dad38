using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A dive that the cloud has sent, decoded before the log book is touched. Made on any thread.</summary>
internal sealed class CloudDive
{
    private CloudDive(log_data row, DiveLog? dive, Exception? error)
    {
        (Row, Dive, Error, CreatedUnixTime, ModifiedUnixTime) = (row, dive, error, row.created_unixtime, row.modified_unixtime);
        if (dive is null) return;
        StoredDivePatcher.BringUpToDate(row, dive);
        Worth = LogWorth.Of(row, dive);
    }

    public string DiveId => Row.log_id;

    public log_data Row { get; }

    public uint CreatedUnixTime { get; }

    public uint ModifiedUnixTime { get; }

    /// <summary>None when the log does not decode, which is no damage when a later installation has written it.</summary>
    public DiveLog? Dive { get; }

    public Exception? Error { get; }

    public LogWorth Worth { get; }

    public log_data MakeRow(uint created, uint modified)
    {
        (Row.created_unixtime, Row.modified_unixtime) = (created, modified);
        return Row;
    }

    /// <param name="leastModifiedTime">By which others see that the dive has outlived its deletion.</param>
    public static CloudDive Decode(log_data row, uint leastModifiedTime = 0)
    {
        row.modified_unixtime = Math.Max(row.modified_unixtime, leastModifiedTime);
        if (!LogDataDiscriminator.Knows(row)) return new(row, null, null);
        try
        {
            return new(row, new CloudLog(row).Open(now: 0).Dive, null);
        }
        catch (Exception ex)
        {
            return new(row, null, ex);
        }
    }

    /// <summary>A dive of which the cloud has no raw log.</summary>
    public static CloudDive Decode(DiveLog dive, SyncV3Metadata record)
    {
        var (row, decoded) = ImportDiveUtil.ReadDiveLog(dive).Open(record.CreatedTime.ToSyncUnixTime());
        row.log_id = record.Id;
        (row.created_unixtime, row.modified_unixtime) = (record.CreatedTime.ToSyncUnixTime(), record.LastModifiedServerTime.ToSyncUnixTime());
        return new(row, decoded, null);
    }
}
