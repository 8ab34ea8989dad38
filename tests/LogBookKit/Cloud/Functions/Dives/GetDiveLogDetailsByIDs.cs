/*
 * Looks up dive log details by the ids in "DiveIDs".
 */
namespace Corvane.TestKit;

public sealed class GetDiveLogDetailsByIDs() : GetRecordsByIds(DiveKinds.Details, "GetDiveLogDetailsByIDs:PROD-1-4-2", "DiveIDs", "DiveLogDetails");
