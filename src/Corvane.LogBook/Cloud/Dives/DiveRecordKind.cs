namespace Corvane.LogBook.Cloud;

/// <summary>What dive sync keeps in the cloud: dives, their details and deletions. Each has functions of its own.</summary>
/// <param name="Records">The member of an upload that has the records.</param>
/// <param name="RecordsPerUpload">And as many sync records.</param>
internal sealed record DiveRecordKind(SyncFunction GetMetadataSince, SyncFunction GetByIds, SyncFunction Put, string Records, int RecordsPerUpload)
{
    public static readonly DiveRecordKind DiveLogs = new(
        new("GetDiveLogSyncV3MetaDataSince:PROD-1-4-2", Failed: 3021, Unreadable: 3011, Empty: 2021, Refused: 2011),
        new("GetDiveLogsByIds:PROD-1-4-2", Failed: 3022, Unreadable: 3012, Empty: 2022, FailurePrefix: "GetDiveLogsByIds failed to retrieve a batch: "),
        new("PutDiveLogs:PROD-1-4-2", Failed: 3023, Unreadable: 3013, FailurePrefix: "SetDiveLogs failed to set a batch in CloudService: "),
        "DiveLogs",
        25);

    public static readonly DiveRecordKind Details = new(
        new("GetDiveLogDetailsSyncV3MetaDataSince:PROD-1-4-2", Failed: 3024, Unreadable: 3014, Empty: 2023, Refused: 2012),
        new("GetDiveLogDetailsByIDs:PROD-1-4-2", Failed: 3025, Unreadable: 3019, Empty: 2024, FailurePrefix: "GetDiveLogsByIds failed to retrieve a batch: "),
        new("PutDiveLogDetails:PROD-1-4-2", Failed: 3026, Unreadable: 3015, FailurePrefix: "SetDiveLogDetails failed to set a batch: "),
        "DiveLogDetails",
        25);

    // Its first function has another alias than all others.
    public static readonly DiveRecordKind Deletes = new(
        new("GetDeleteSyncV3MetaDataSince:PROD", Failed: 3027, Unreadable: 3016, Empty: 2025, Refused: 2013),
        new("GetDeletesByIDs:PROD-1-4-2", Failed: 3028, Unreadable: 3017, Empty: 2026, FailurePrefix: "GetDeletesByIds failed to retrieve a batch: "),
        new("PutDeletes:PROD-1-4-2", Failed: 3029, Unreadable: 3018, FailurePrefix: "SetDeletes failed to retrieve a batch: "),
        "Deletes",
        50);
}
