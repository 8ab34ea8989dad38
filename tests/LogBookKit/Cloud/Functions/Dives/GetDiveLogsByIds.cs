/*
 * Looks up dive logs by "diveIDs", here with a small d.
 */
namespace Corvane.TestKit;

public sealed class GetDiveLogsByIds() : GetRecordsByIds(DiveKinds.DiveLogs, "GetDiveLogsByIds:PROD-1-4-2", "diveIDs", "DiveLogResponses");
