/*
 * Lists the sync metadata of deletes written since a time.
 */
namespace Corvane.TestKit;

public sealed class GetDeleteSyncV3MetaDataSince() : GetMetadataSince(DiveKinds.Deletes, "GetDeleteSyncV3MetaDataSince:PROD");
