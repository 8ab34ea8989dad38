using Corvane.Dives;

namespace Corvane.LogBook.Store;

// What the diver noted about the dives.
public sealed partial class DataService
{
    public Task AddOrUpdateDiveLogDetailsAsync(DiveLogDetails details, DateTime? lastModified = null)
        => AddOrUpdateDiveLogDetailsAsync([details], lastModified);

    public Task AddOrUpdateDiveLogDetailsAsync(IReadOnlyCollection<DiveLogDetails> details, DateTime? lastModified = null)
        => AddOrUpdateDiveLogDetailsAsync(details, [.. Enumerable.Repeat(lastModified ?? UtcNow, details.Count)]);

    /// <summary>
    /// Stores the details as they are now, each with the time at which sync takes it to have changed. Details that
    /// cannot be stored, as others may send them, are logged and left out.
    /// </summary>
    public Task AddOrUpdateDiveLogDetailsAsync(IReadOnlyCollection<DiveLogDetails> details, IReadOnlyCollection<DateTime> lmsts)
    {
        if (details.Count != lmsts.Count) throw new ArgumentException("details and lmsts must be the same size");
        var errors = new List<Exception>();
        var changes = new List<DetailsChange>();
        foreach (var (one, lastModified) in details.Zip(lmsts))
        {
            try
            {
                changes.Add(new(one, lastModified));
            }
            catch (Exception ex)
            {
                errors.Add(ex);
            }
        }

        if (errors.Count > 0) LogManager.Trace($"Failed to update details: {string.Join('\n', errors)}", LogManager.LOGLEVEL.ERROR);
        return Write(connection => DetailsChange.Write(connection, changes));
    }

    public Task<List<DiveLogDetails>> GetDiveLogDetailsByIdsAsync(IReadOnlyCollection<string> diveIds)
        => Read(connection => GetDetails(connection, GetKnownIds(connection, diveIds)));

    /// <summary>The details of dives that the file knows. Those of dives without any are made here, and not stored.</summary>
    private static List<DiveLogDetails> GetDetails(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        var stored = StoredDetails.Read(connection, diveIds).ConvertAll(stored => stored.ToDiveLogDetails());
        return [.. stored, .. diveIds.Except(stored.Select(details => details.DiveID)).Select(Make)];

        DiveLogDetails Make(string id)
            => connection.Find<log_data>(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive ? DetailsFromDive.Make(row, dive) : new(id);
    }

    /// <summary>
    /// Stores the details that were made for a dive without any. But some installations stored a dive's details under a key made from
    /// the reversed bytes of its serial number: the dive under that key is the same one. It gives up its details and is deleted.
    /// </summary>
    /// <returns>The dives that have changed in this.</returns>
    private static string[] AddDetails(DatabaseConnection connection, DiveLog dive)
    {
        var otherId = GetKeyOfReversedSerial(dive);
        if (dive.IsDamaged || otherId == dive.DiveID || StoredDetails.Read(connection, [otherId]) is not [var stored])
        {
            DetailsChange.Insert(connection, dive.DiveLogDetails);
            return [dive.DiveID];
        }

        RemoveDiveLogs(connection, [otherId]);
        stored.DiveId = dive.DiveID;
        DetailsChange.Insert(connection, stored.ToDiveLogDetails());
        return [dive.DiveID, otherId];
    }

    private static string GetKeyOfReversedSerial(DiveLog dive)
    {
        var header = dive.DiveLogHeader;
        var serial = header.ComputerSerialNumber;
        header.ComputerSerialNumber = DiveLogSerialNumberUtil.ReverseSerial((uint)serial);
        var id = DiveLogSerialNumberUtil.GetDiveID(new() { DiveLogHeader = header, FinalLog = dive.FinalLog });
        header.ComputerSerialNumber = serial;
        return id;
    }
}
