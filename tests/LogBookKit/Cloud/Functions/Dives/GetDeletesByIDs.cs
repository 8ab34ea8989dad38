/*
 * Looks up deletes by the ids in the payload's "DiveIDs".
 */
namespace Corvane.TestKit;

public sealed class GetDeletesByIDs() : GetRecordsByIds(DiveKinds.Deletes, "GetDeletesByIDs:PROD-1-4-2", "DiveIDs", "Deletes");
