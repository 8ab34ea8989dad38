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

    /// <summary>The details of dives that the file knows. Those that have none get them.</summary>
    private static List<DiveLogDetails> GetDetails(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        AddDetails(connection, GetIdsWithoutDetails(connection, diveIds));
        return StoredDetails.Read(connection, diveIds).ConvertAll(stored => stored.ToDiveLogDetails());
    }

    private static string[] GetIdsWithoutDetails(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
        => [.. diveIds.Except(connection.FindKeys<dive_details>(diveIds))];

    private static void AddDetails(DatabaseConnection connection, string[] diveIds)
    {
        if (diveIds.Length == 0) return;
        LogManager.Trace($"MissingDetailIds: {diveIds.Length}\n{string.Join(',', diveIds)}", LogManager.LOGLEVEL.GENERAL);
        connection.RunInTransaction(() =>
        {
            // Somebody may have deleted a dive, or stored its details, since this was found out.
            foreach (var id in GetIdsWithoutDetails(connection, GetKnownIds(connection, diveIds)))
                DetailsChange.Write(connection, new DetailsChange(MakeDetails(connection, id)));
        });
    }

    private static DiveLogDetails MakeDetails(DatabaseConnection connection, string diveId)
    {
        if (connection.Find<log_data>(diveId) is not { } row || LogDataDiveLogRetrieval.TryGetDiveLog(row) is not { } dive) return new(diveId);
        return TakeDetailsOfReversedSerial(connection, dive) ?? DetailsFromDive.Make(row, dive);
    }

    /// <summary>
    /// Some installations stored a dive's details under a key made from the reversed bytes of its serial number. The dive
    /// under that key is the same one, and is deleted.
    /// </summary>
    private static DiveLogDetails? TakeDetailsOfReversedSerial(DatabaseConnection connection, DiveLog dive)
    {
        var header = dive.DiveLogHeader;
        var serial = header.ComputerSerialNumber;
        header.ComputerSerialNumber = DiveLogSerialNumberUtil.ReverseSerial((uint)serial);
        var otherId = DiveLogSerialNumberUtil.GetDiveID(new() { DiveLogHeader = header, FinalLog = dive.FinalLog });
        header.ComputerSerialNumber = serial;

        if (otherId == dive.DiveID || StoredDetails.Read(connection, [otherId]) is not [var stored]) return null;
        RemoveDiveLogs(connection, [otherId]);
        stored.DiveId = dive.DiveID;
        return stored.ToDiveLogDetails();
    }
}
