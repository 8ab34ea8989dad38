using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <content>Which dives are to be downloaded.</content>
public static partial class DiveComputerDialogues
{
    public static Task ShowSelectDives() => MachinePorts.Dialogs.Show(new Alert("file/please_select_a_dive", "file/no_dives_selected", AlertIcon.Error));

    public static Task ShowNoNewDivesToDownload()
        => MachinePorts.Dialogs.Show(new Alert("dc_bt/display_manifest_no_new_dives", "dc_bt/download_dives", AlertIcon.None));

    /// <summary>None when the diver doesn't want any.</summary>
    public static async Task<IReadOnlyList<ManifestRecord>?> ShowAvailableDives(IReadOnlyList<ManifestRecordDto> sortedByDateRecords)
    {
        var chosen = await MachinePorts.Dialogs.ChooseSeveral("dive_list/dives", [.. sortedByDateRecords.Select(record => record.DialogBoxName)]);
        if (chosen is null) return null;
        return DiveManifestDownloadUtil.FilterManifestSelectionForDownload(sortedByDateRecords.Select((_, index) => chosen.Contains(index)), sortedByDateRecords);
    }

    public static Task ShowSuccessfullyImportedDives(int numDives)
        => MachinePorts.Dialogs.Show(new Alert(LocalizeHelper.Format("dc_bt/f_imported_in_background_0", numDives), "dc_bt/imported_in_background_title", AlertIcon.None));
}
