/*
 * Lists the sync metadata of dive log details written since a time.
 */
namespace Corvane.TestKit;

public sealed class GetDiveLogDetailsSyncV3MetaDataSince() : GetMetadataSince(DiveKinds.Details, "GetDiveLogDetailsSyncV3MetaDataSince:PROD-1-4-2");
