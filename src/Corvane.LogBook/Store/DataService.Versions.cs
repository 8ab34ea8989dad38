using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Files of earlier versions.
public sealed partial class DataService
{
    private const int DivesBroughtUpToDateAtOnce = 1000;

    /// <summary>The version of the file's tables; 0 for a new file.</summary>
    public int GetDBVersion() => DataServicePatcher.GetDBVersion(Connection);

    public bool DatabaseNeedsUpdating() => GetDBVersion() is > 0 and < (int)CURRENT_DB_VERSION;

    /// <summary>Makes the file one of the present version, with all tables that there are. Comes before anything else that is done with it.</summary>
    public Task<DataServicePatcher.PatchReport> UpdateDbToMinVersionAsync() => UpdateDbToMinVersionAsync((_, _) => { });

    /// <param name="beforeSteps">Sees the file as it was, with what the check has found in it.</param>
    public Task<DataServicePatcher.PatchReport> UpdateDbToMinVersionAsync(Action<DatabaseConnection, DataServicePatcher.PatchReport> beforeSteps)
    {
        var connection = Connection;
        return Task.Run(async () =>
        {
            var report = await DataServicePatcher.UpdateDbToMinVersionAsync(connection, beforeSteps);
            // A damaged index may hide dives. Their details would then be deleted as orphans.
            if (report is { Code: DataServicePatcher.CODE_SUCCESS, IntegrityResult: SQLLiteUtil.Sound }) await Write(connection, TableOrphanCleaner.CullOrphans);
            return report;
        });
    }

    /// <summary>Files of the first versions have a single edit time for all details of a dive. Here each text gets it.</summary>
    internal static void StampEditTimes(DatabaseConnection connection)
    {
        foreach (var id in connection.QueryValues<string>("SELECT DiveId FROM dive_details").OfType<string>())
        {
            try
            {
                foreach (var dive in GetHydratedDiveLogs(connection, [id]))
                {
                    var lastModified = dive.DiveLogDetails.Timestamp ?? DateTime.MinValue;
                    if (DiveLogDetailsTimeStampUtil.SetFieldTimeStampsWhereNotNullOrEmpty(dive.DiveLogDetails, lastModified) > 0)
                        DetailsChange.Write(connection, new DetailsChange(dive.DiveLogDetails, lastModified));
                }
            }
            catch (Exception ex) when (DataServicePatcher.IsFaultOfFile(ex))
            {
                LogManager.Trace($"The details of the dive {id} get no edit times: {ex}", LogManager.LOGLEVEL.ERROR);
            }
        }
    }

    /// <summary>
    /// Works out what is stored beside the raw logs of these dives, and makes the notes that a dive lacks. Only for a sound file: in
    /// a damaged one the notes may just be out of reach. A log that cannot be decoded stays as it is.
    /// </summary>
    /// <returns>The dives that have got notes in this, and those that are gone, as they were the same ones.</returns>
    public Task<IReadOnlyList<string>> BringDivesUpToDateAsync(IReadOnlyCollection<string> diveIds, CancellationToken cancellation = default)
        => BringDivesUpToDate(Connection, diveIds, cancellation);

    internal static async Task<IReadOnlyList<string>> BringDivesUpToDate(DatabaseConnection connection, IReadOnlyCollection<string> diveIds, CancellationToken cancellation = default)
    {
        var noted = new HashSet<string>();
        foreach (var ids in diveIds.Chunk(DivesBroughtUpToDateAtOnce))
        {
            var decoded = await Decode(connection, ids, progress: null, findsHidden: false, cancellation);
            if (decoded.OutdatedIds.Count > 0) await Write(connection, file => noted.UnionWith(WriteChanges(file, decoded)));
        }

        return [.. noted];
    }

    /// <summary>Leaves out what somebody has written meanwhile, and dives that were deleted.</summary>
    private static List<string> WriteChanges(DatabaseConnection connection, DecodedDives decoded)
    {
        foreach (var row in decoded.ChangedRows)
        {
            connection.Execute(
                """
                UPDATE log_data SET table_version=?, calculated_values_from_samples=?
                WHERE log_id=? AND created_unixtime=? AND format=?
                """,
                row.table_version, row.calculated_values_from_samples, row.log_id, row.created_unixtime, row.format);
        }

        var stored = StoredDetails.Read(connection, decoded.OutdatedIds).ToDictionary(details => details.DiveId);
        var unchanged = decoded.ChangedDetails.Where(details => stored.TryGetValue(details.DiveID, out var now) && !IsNewer(now.ToDiveLogDetails(), details));
        DetailsChange.Write(connection, [.. unchanged.Select(details => new DetailsChange(details))]);

        var known = connection.FindKeys<log_data>(decoded.Dives.Where(dive => dive.AreNotesLocked).Select(dive => dive.DiveID)).Except(stored.Keys).ToHashSet();
        return [.. decoded.Dives.Where(dive => known.Contains(dive.DiveID)).SelectMany(dive => AddDetails(connection, dive))];
    }

    /// <summary>Looks at each text too: sync and imports change single texts without changing the time of the details.</summary>
    private static bool IsNewer(DiveLogDetails stored, DiveLogDetails read)
        => stored.Timestamp != read.Timestamp || DetailsField.All.Any(field => field.Of(stored).Timestamp > field.Of(read).Timestamp);
}
