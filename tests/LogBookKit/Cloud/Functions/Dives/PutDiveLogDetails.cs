/*
 * Stores dive log details and their sync metadata under their DiveID.
 */
namespace Corvane.TestKit;

public sealed class PutDiveLogDetails() : PutRecords(DiveKinds.Details, "PutDiveLogDetails:PROD-1-4-2", "DiveLogDetails", "DiveID");
