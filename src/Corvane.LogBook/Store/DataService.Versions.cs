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

    /// <summary>Works out the figures that are stored beside the raw logs. One that cannot be decoded stays as it is.</summary>
    internal static async Task BringDivesUpToDate(DatabaseConnection connection)
    {
        foreach (var ids in new LogDataTablePersistence(connection).GetAllLogIds().Chunk(DivesBroughtUpToDateAtOnce))
            await WriteChanges(connection, await Decode(connection, ids, progress: null, CancellationToken.None));
    }
}
