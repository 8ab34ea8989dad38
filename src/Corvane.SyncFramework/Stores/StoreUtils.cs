namespace Corvane.SyncFramework;

public static class StoreUtils
{
    /// <summary>Records that have never been stored are as old as their change.</summary>
    public static void UpdateTimeStamps(IEnumerable<IOrreryObject> records, long unixTime)
    {
        foreach (var record in records)
        {
            record.ModifiedAt = unixTime;
            if (record.CreatedAt == -1) record.CreatedAt = unixTime;
        }
    }
}
