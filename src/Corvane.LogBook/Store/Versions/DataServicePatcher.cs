using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Store;

/// <summary>
/// Brings a database file of any earlier version to the present one. Each step is written together with its number, so
/// the next start goes on where a crash has ended this one.
/// </summary>
public static partial class DataServicePatcher
{
    public const int CODE_SUCCESS = 0;
    public const int CODE_RECOVERED = 1;
    public const int CODE_DB_JOURNAL_LOCKED = 2;
    public const int CODE_DB_CORRUPT = 3;
    public const int CODE_DB_UPDATE_FAILED = 4;

    public const string MSG_SUCCESS = "SUCCESS";
    public const string MSG_RECOVERED = "RECOVERED";
    public const string MSG_DB_JOURNAL_LOCKED = "MSG_DB_JOURNAL_LOCKED";
    public const string MSG_DB_CORRUPT = "MSG_DB_CORRUPT";
    public const string MSG_DB_UPDATE_FAILED = "CODE_DB_UPDATE_FAILED";

    /// <summary>Up to this version the figures from a dive's samples were not stored beside its raw log.</summary>
    private const int LastVersionWithoutFigures = 11;

    /// <summary>All tables with a diver's data.</summary>
    public static readonly IReadOnlyList<Type> DatabaseTables =
    [
        typeof(CustomDiveComputer), typeof(DeletedLogs), typeof(IdToDiveComputer), typeof(StoredDiveComputer), typeof(SyncV3MetadataDelete),
        typeof(SyncV3MetadataDiveDetail), typeof(SyncV3MetadataDiveLog), typeof(dive_details), typeof(dive_log_records), typeof(dive_logs), typeof(log_data),
    ];

    /// <summary>Tables that every start brings up to date, because they still get new columns.</summary>
    private static readonly Type[] BaseTables =
    [
        typeof(dive_details), typeof(dive_log_records), typeof(dive_logs), typeof(DeletedLogs), typeof(log_data),
        typeof(SyncV3MetadataDiveDetail), typeof(SyncV3MetadataDelete),
    ];

    /// <summary>The work that turns a file of a version into one of the next. A version that is missing here only gets the new number.</summary>
    private static readonly Dictionary<int, Action<DatabaseConnection>> Steps = new()
    {
        [0] = file => file.CreateTable<CVC_TableVersion>(),
        [2] = file => file.CreateTable<SyncV3MetadataDiveLog>(),
        [4] = file =>
        {
            CreateIndex(file, "dive_log_records_diveLogId ON dive_log_records(diveLogId)");
            CreateIndex(file, "dive_logs_diveLogId ON dive_logs(diveId)");
        },
        [7] = file =>
        {
            file.CreateTable<StoredDiveComputer>();
            file.CreateTable<IdToDiveComputer>();
        },
        [8] = file => file.CreateTable<CustomDiveComputer>(),
        [9] = DataService.StampEditTimes,
        [10] = LogDataTablePatcher.PatchTable,
    };

    /// <summary>Fails when the file may be sound but cannot be used now: the disk is full, or another program holds it.</summary>
    /// <param name="beforeSteps">Sees the file as it was, with what the check has found in it.</param>
    public static async Task<PatchReport> UpdateDbToMinVersionAsync(DatabaseConnection connection, Action<DatabaseConnection, PatchReport> beforeSteps)
    {
        var report = new PatchReport(connection.DatabasePath);
        try
        {
            report.IntegrityResult = connection.IntegrityCheck().Info;
            if (report.IntegrityResult != SQLLiteUtil.Sound) LogManager.Trace($"{connection.DatabasePath} is damaged: {report.IntegrityResult}", LogManager.LOGLEVEL.ERROR);
        }
        catch (SqliteException ex) when (IsFaultOfFile(ex))
        {
            return DatabaseFile.FindCompanions(connection.DatabasePath).Count > 0
                ? report.Fail(CODE_DB_JOURNAL_LOCKED, MSG_DB_JOURNAL_LOCKED, ex)
                : report.Fail(CODE_DB_CORRUPT, MSG_DB_CORRUPT, ex);
        }

        try
        {
            if (GetDBVersion(connection) is < 0 and var version)
                return report.Fail(CODE_DB_CORRUPT, MSG_DB_CORRUPT, new InvalidDataException($"No log book has the version {version}."));
            beforeSteps(connection, report);
            await GoThroughUpdateSteps(connection, report);
        }
        catch (Exception ex) when (IsFaultOfFile(ex))
        {
            return report.Fail(CODE_DB_UPDATE_FAILED, MSG_DB_UPDATE_FAILED, ex);
        }

        return report;
    }

    /// <summary>The version of the file's tables; 0 for a new file.</summary>
    public static int GetDBVersion(DatabaseConnection connection) => connection.DoesTableExist<CVC_TableVersion>()
        ? connection.QueryValues<int>("SELECT max(DbVersion) FROM CVC_TableVersion")[0]
        : 0;

    /// <summary>Whether damage keeps what is in a column from being found. Every update puts that right.</summary>
    internal static bool HasMisspeltColumns(DatabaseConnection connection)
        => GetDBVersion(connection) == DataService.CURRENT_DB_VERSION && BaseTables.Select(TableMapping.Of).Any(table => table.FindMisspelt(connection.GetColumnNames(table.TableName)).Any());

    /// <summary>A later version may store things that this one does not know of.</summary>
    internal static bool IsOfLaterVersion(DatabaseConnection connection) => GetDBVersion(connection) > DataService.CURRENT_DB_VERSION;

    /// <summary>Whether the step would fail again. On a full disk, or while another program holds the file, it may succeed the next time.</summary>
    internal static bool IsFaultOfFile(Exception ex) => ex is SqliteException error
        ? error.IsDamage() || error.SqliteErrorCode is SQLITE_ERROR or SQLITE_CONSTRAINT or SQLITE_MISMATCH
        : ex is not (ObjectDisposedException or OutOfMemoryException or OperationCanceledException);

    private static async Task GoThroughUpdateSteps(DatabaseConnection connection, PatchReport report)
    {
        // A new file has no dives to lose. All steps in one transaction wait for the disk only once.
        using var whole = connection.DoesTableExist<dive_logs>() ? null : connection.BeginTransaction();
        await DataService.Write(connection, CreateBaseTables);
        report.VersionUpdates.Add(0);
        for (var version = GetDBVersion(connection); version < DataService.CURRENT_DB_VERSION; version++)
        {
            // Too much for one transaction. After a crash the next start goes on with the dives that are left. In a damaged file they wait
            // for its repair.
            if (version == LastVersionWithoutFigures && report.IntegrityResult == SQLLiteUtil.Sound)
                await DataService.BringDivesUpToDate(connection, new LogDataTablePersistence(connection).GetAllLogIds());
            await DataService.Write(connection, file =>
            {
                Steps.GetValueOrDefault(version)?.Invoke(file);
                file.Insert(new CVC_TableVersion { DbVersion = version + 1, Updated = version });
            });
            report.VersionUpdates.Add(version + 1);
        }

        whole?.Commit();
    }

    private static void CreateBaseTables(DatabaseConnection file)
    {
        var former = CountDetails();
        var isOfThisVersion = GetDBVersion(file) == DataService.CURRENT_DB_VERSION;
        Array.ForEach(BaseTables, table => file.CreateTable(table, mendsNames: isOfThisVersion));
        // Newer installations may have sent texts for which there was no column here: the next sync fetches all details again.
        if (former > 0 && former < CountDetails()) file.Execute($"UPDATE {nameof(SyncV3MetadataDiveDetail)} SET {nameof(SyncV3MetadataDiveDetail.LastModifiedDevice)}=NULL");

        int CountDetails() => file.GetColumnNames(nameof(dive_details)).Count;
    }

    /// <summary>A failure is only logged: without the index the file is slower, but works.</summary>
    private static void CreateIndex(DatabaseConnection connection, string index)
    {
        try
        {
            connection.Execute("CREATE INDEX " + index);
        }
        catch (SqliteException ex) when (IsFaultOfFile(ex))
        {
            LogManager.Trace("Error thrown inserting index:" + ex.Message, LogManager.LOGLEVEL.ERROR);
        }
    }
}
