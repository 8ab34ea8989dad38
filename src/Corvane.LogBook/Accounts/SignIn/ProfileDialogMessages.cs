namespace Corvane.LogBook.Accounts;

/// <summary>Asks for the repair of what sync knows about an account's dives, and tells how it went.</summary>
internal static class ProfileDialogMessages
{
    private const int CONNECTION_ERROR = 10;

    public static async Task ShowRepairMetadataDialog(Func<Task<CloudFailure?>> repairMissingMetadata)
    {
        var question = new Alert("profile/repair_metadata_body", "profile/repairing_sync_metadata", AlertIcon.None, "common/repair", "common/cancel");
        if (await MachinePorts.Dialogs.Show(question) != AlertAnswer.Affirmed) return;
        CloudFailure? failure;
        using (MachinePorts.Dialogs.ShowProgress("common/repair", "profile/repairing_sync_metadata", canCancel: false)) failure = await repairMissingMetadata();
        if (failure is null)
        {
            await MachinePorts.Dialogs.Show(new Alert("profile/repair_metadata_complete", "profile/repair_metadata_result_title"));
            return;
        }

        LogManager.Trace(failure.Reason, LogManager.LOGLEVEL.ERROR);
        var text = failure.Code == CONNECTION_ERROR ? "profile/f_repair_metadata_connection_error_0" : "profile/f_repair_metadata_error_0";
        await MachinePorts.Dialogs.Show(new Alert(LocalizeHelper.Format(text, failure.Code), "profile/repair_metadata_result_title", AlertIcon.Error));
    }
}
