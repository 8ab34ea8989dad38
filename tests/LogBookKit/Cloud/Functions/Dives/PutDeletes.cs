/*
 * Stores deletes and their sync metadata, each under its DiveID.
 */
namespace Corvane.TestKit;

public sealed class PutDeletes() : PutRecords(DiveKinds.Deletes, "PutDeletes:PROD-1-4-2", "Deletes", "DiveID");
