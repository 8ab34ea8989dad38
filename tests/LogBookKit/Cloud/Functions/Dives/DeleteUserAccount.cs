/*
 * Deletes the caller's records in portions and reports how many went. Two flags in the payload ask
 * for dive data and raw logs separately, and each fills its own part of the report.
 */
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

/// <summary>Deletes some of what it is asked to, and is called again until there is no more. It knows dives and raw logs only.</summary>
public sealed class DeleteUserAccount : CloudFunction
{
    public override IReadOnlyList<string> Names => ["DeleteUserAccount"];

    public override object Answer(FunctionCall call)
    {
        var report = new DeleteUserDataDto { UserId = call.IdentityId, Email = (string?)call.Json["email"] };
        if ((bool)call.Json["deleteDiveData"]!)
        {
            // Each kind loses at most 250 records a call: 600 dives go as 250, 250 and 100, and a
            // fourth call reports 0.
            var (dives, details, deletes) = (call.Records.DeleteSome(DiveKinds.DiveLogs), call.Records.DeleteSome(DiveKinds.Details), call.Records.DeleteSome(DiveKinds.Deletes));
            // A record holds its body and its sync metadata together, so one count serves for both
            // figures.
            report = report with
            {
                WipeUserData = new()
                {
                    Runs = 1,
                    TotalLogsDeleted = dives,
                    TotalDetailsDeleted = details,
                    TotalSyncV3DivesDeleted = dives,
                    TotalSyncV3DetailsDeleted = details,
                    TotalSyncV3DeletesDeleted = deletes,
                },
            };
        }

        if ((bool)call.Json["deleteCVLogData"]!)
        {
            var logs = call.Records.DeleteSome(DiveKinds.RawLogs);
            // Runs is 2 while logs were still found and 1 once there were none.
            report = report with { DeleteCVUserLogData = new() { Runs = logs > 0 ? 2 : 1, TotalLogsFound = logs, TotalLogsDeleted = logs, TransactionResults = [] } };
        }

        return new ResponseDto<DeleteUserDataDto> { data = report };
    }
}
