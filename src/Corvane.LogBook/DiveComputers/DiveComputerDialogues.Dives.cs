namespace Corvane.LogBook.DiveComputers;

/// <content>Dives and diagnostics on their way from a dive computer.</content>
public static partial class DiveComputerDialogues
{
    public static Task ShowErrorDialogue(string body) => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(body), "common/error", AlertIcon.Error, "common/close"));

    /// <summary>Its records are of a newer version than this application knows.</summary>
    public static Task ShowUnknownListOfDives() => MachinePorts.Dialogs.Show(new Alert("updates/please_update_cloud", "version_unrecognized", AlertIcon.Info, "common/ok"));

    public static Task ShowDiagnosticDownloadError()
        => MachinePorts.Dialogs.Show(new Alert("dc_bt/diagnostics_downloaded_error", "dc_bt/diagnostic_download_failed", AlertIcon.Error));

    /// <param name="directory">Has the files.</param>
    public static async Task ShowDiagnosticDownloadComplete(string directory)
    {
        var alert = new Alert("dc_bt/on_diagnostics_downloaded", "dc_bt/on_dive_downloaded_download_complete", AlertIcon.Info, "common/close", "file/open_file_location");
        if (await MachinePorts.Dialogs.Show(alert) == AlertAnswer.Dismissed) MachinePorts.FileChoosers.Reveal(directory);
    }
}
