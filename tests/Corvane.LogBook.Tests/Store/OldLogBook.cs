/*
 * Builds a database file in the shape of a chosen schema version, filled with the given dives.
 * Create makes the tables from the current row classes, records the version steps, lets Add store
 * each dive, and only then drops the columns that the version did not have. That order matters,
 * because the row classes still carry those columns and their inserts need them. Everything runs
 * in one transaction, so a failure leaves no half-built schema.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

/// <summary>Log books as earlier versions of the application have left them.</summary>
internal static class OldLogBook
{
    /// <summary>
    /// Stamped on the details of each dive and, from version 3, on its sync metadata, so a test can
    /// tell whether these times were kept.
    /// </summary>
    public static readonly DateTime Edited = new(2021, 3, 4, 13, 2, 3);

    /// <summary>Columns that came after the first versions.</summary>
    private static readonly string[] LateColumns =
    [
        "dive_logs.sampleRateMs", "dive_logs.FooterLowNdlAlertValueInMinutes", "dive_log_records.RawBytes", "dive_log_records.HpO2Pressure",
        "dive_details.AveloNotes", "dive_details.DataVersion", "dive_details.GnssEntryLocation",
    ];

    /// <summary>Each table with the version that brought it.</summary>
    private static readonly (int Version, Type Table)[] Tables =
    [
        (0, typeof(dive_details)), (0, typeof(dive_log_records)), (0, typeof(dive_logs)), (0, typeof(DeletedLogs)),
        (1, typeof(CVC_TableVersion)),
        (3, typeof(SyncV3MetadataDiveLog)), (3, typeof(SyncV3MetadataDiveDetail)), (3, typeof(SyncV3MetadataDelete)),
        (8, typeof(StoredDiveComputer)), (8, typeof(IdToDiveComputer)), (9, typeof(CustomDiveComputer)),
        (11, typeof(log_data)),
    ];

    /// <summary>The dives are numbered in their notes. Up to version 10 there is no raw log; from then on only the first dive has none.</summary>
    public static void Create(string path, int version, IReadOnlyList<DiveLog> dives)
    {
        using var file = new DatabaseConnection(path);
        file.RunInTransaction(() =>
        {
            // Version 5, for instance, gets the four tables of version 0, the one of version 1 and
            // the three of version 3.
            foreach (var (_, table) in Tables.Where(table => table.Version <= version)) file.CreateTable(table);
            // One row per step: version 3 gives (1, 0), (2, 1) and (3, 2). Version 0 inserts
            // nothing, as its file has no such table.
            for (var step = 1; step <= version; step++) file.Insert(new CVC_TableVersion { DbVersion = step, Updated = step - 1 });
            if (version >= 5)
            {
                file.Execute("CREATE INDEX dive_log_records_diveLogId ON dive_log_records(diveLogId)");
                file.Execute("CREATE INDEX dive_logs_diveLogId ON dive_logs(diveId)");
            }

            for (var i = 0; i < dives.Count; i++) Add(file, version, dives[i], $"Note {i}", isRaw: version >= 11 && i > 0);

            // The filter looks at the version alone, so either all the late columns go or none do.
            // "dive_logs.sampleRateMs" splits into the table and the column to drop.
            foreach (var column in LateColumns.Select(column => column.Split('.')).Where(_ => version < 9))
                file.Execute($"ALTER TABLE {column[0]} DROP COLUMN {column[1]}");
            // Below version 3 this table does not exist and the statements would fail; from
            // version 10 both columns stay.
            if (version is >= 3 and < 10)
            {
                file.Execute("ALTER TABLE SyncV3MetadataDiveDetail DROP COLUMN FieldTimeStampJson");
                file.Execute("ALTER TABLE SyncV3MetadataDiveDetail DROP COLUMN Version");
            }
        });
    }

    private static void Add(DatabaseConnection file, int version, DiveLog recorded, string notes, bool isRaw)
    {
        // The row is built even when it is not stored, since its log_id also keys the sync
        // metadata below.
        var (row, dive) = LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(recorded), DiveLogFileNameUtils.GetDiveLogFileName(recorded));
        dive.DiveLogDetails = LogDataDiveLogRetrieval.GetDiveLogDetails(row, dive);
        dive.DiveLogDetails.Notes = new(notes);
        dive.DiveLogDetails.Timestamp = Edited;
        if (isRaw)
        {
            file.Insert(row);
        }
        else
        {
            file.Insert(DiveLogMapping.ToDBLogs(dive));
            file.InsertAll(DiveLogMapping.ToDBRecords(dive));
        }

        file.Insert(DiveLogMapping.ToDBDetails(dive));
        if (version < 3) return;
        file.Insert(new SyncV3MetadataDiveLog { Id = row.log_id, LastModifiedServerTime = Edited, CreatedDevice = "old" });
        file.Insert(new SyncV3MetadataDiveDetail { Id = row.log_id, LastModifiedServerTime = Edited, CreatedDevice = "old" });
    }
}
