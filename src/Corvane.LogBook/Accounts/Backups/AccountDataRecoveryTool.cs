using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Accounts;

/// <summary>Mends what earlier versions and smaller faults have left in a log book that can be used.</summary>
internal static class AccountDataRecoveryTool
{
    private const string FixupReportFile = "fixup_report.txt";
    private const int RowsReadAtOnce = 1000;

    public static bool CheckIntegrity(DatabaseConnection logBook) => logBook.IntegrityCheck().Info == SQLLiteUtil.Sound;

    /// <summary>Answers what SQLite says of the file then. What could not be mended is described in a file beside it, for support.</summary>
    public static string PrepareDatabaseFixupsForNonCriticalIssues(DatabaseConnection logBook)
    {
        var report = FixupDatabaseFunctions.Fixups(logBook);
        if (!report.IsDBOk) WholeFile.WriteText(Path.Combine(Path.GetDirectoryName(logBook.DatabasePath)!, FixupReportFile), report.ToString());
        return report.FinalIntegrityCheck;
    }

    /// <summary>Makes anew what sync has to know about a dive's details, where it cannot be read.</summary>
    public static async Task ValidateAndFixSyncIssues(DatabaseConnection logBook)
    {
        if (ValidateSyncDetailsMeta(logBook)) return;
        LogManager.Trace("AccountDataRecoveryTool.FixDetailsMeta", LogManager.LOGLEVEL.DEBUG);
        var repaired = logBook.QueryValues<string>("SELECT Id FROM SyncV3MetadataDiveDetail").OfType<string>()
            .Where(id => !CanBeRead(() => logBook.Find<SyncV3MetadataDiveDetail>(id)))
            .Select(id => DataServiceRepair.RepairDiveDetailsMeta(logBook, id)).ToList();
        await DataService.Write(logBook, file => file.InsertOrUpdateAll(repaired));
    }

    /// <summary>
    /// Gives dives the depth that their details lack, or hold with a comma. That is no edit of the diver's, so no time changes.
    /// Answers the dives that have another depth now.
    /// </summary>
    public static async Task<IReadOnlyList<string>> FixDiveDetailsMaxDepthIssues(DatabaseConnection logBook)
    {
        const string withoutDepth = "(Depth IS NULL OR Depth = '' OR Depth LIKE '%,%')";
        var ids = logBook.QueryValues<string>($"SELECT DiveId FROM dive_details WHERE {withoutDepth}").OfType<string>().ToList();
        if (ids.Count == 0) return [];
        var depths = new List<(string Id, string Depth)>();
        foreach (var dive in new LogDataTablePersistence(logBook).GetLogDataEnumerable(ids).Select(row => LogDataDiveLogRetrieval.TryGetDiveLog(row)).OfType<DiveLog>())
        {
            var details = new DiveLogDetails(dive.DiveID);
            DetailsFromDive.Fill(details, dive);
            if (details.Depth.Length > 0) depths.Add((dive.DiveID, details.Depth));
        }

        await DataService.Write(logBook, file =>
        {
            foreach (var (id, depth) in depths) file.Execute($"UPDATE dive_details SET Depth=? WHERE DiveId=? AND {withoutDepth}", depth, id);
        });
        return depths.ConvertAll(dive => dive.Id);
    }

    private static bool ValidateSyncDetailsMeta(DatabaseConnection logBook)
    {
        for (var after = ""; ;)
        {
            List<SyncV3MetadataDiveDetail> rows = [];
            if (!CanBeRead(() => rows = logBook.Query<SyncV3MetadataDiveDetail>($"SELECT * FROM SyncV3MetadataDiveDetail WHERE Id > ? ORDER BY Id LIMIT {RowsReadAtOnce}", after))) return false;
            if (rows.Count < RowsReadAtOnce) return true;
            after = rows[^1].Id;
        }
    }

    private static bool CanBeRead(Func<object?> read)
    {
        try
        {
            read();
            return true;
        }
        catch (FormatException ex)
        {
            LogManager.Trace($"AccountDataRecoveryTool.ValidateSyncDetailsMeta: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
            return false;
        }
    }
}
