/*
 * Lists the sync metadata of dive logs written since a time.
 */
namespace Corvane.TestKit;

public sealed class GetDiveLogSyncV3MetaDataSince() : GetMetadataSince(DiveKinds.DiveLogs, "GetDiveLogSyncV3MetaDataSince:PROD-1-4-2");
