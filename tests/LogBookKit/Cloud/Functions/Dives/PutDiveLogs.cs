/*
 * Stores dive logs, whose id lies two levels down in each.
 */
namespace Corvane.TestKit;

public sealed class PutDiveLogs() : PutRecords(DiveKinds.DiveLogs, "PutDiveLogs:PROD-1-4-2", "DiveLogs", "DiveLog.DiveLogDetails.DiveID");
