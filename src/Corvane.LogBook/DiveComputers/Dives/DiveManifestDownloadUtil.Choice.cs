using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <content>Lets the diver choose in a dialog.</content>
public static partial class DiveManifestDownloadUtil
{
    /// <param name="records">What is offered, the newest dive first.</param>
    /// <returns>What the diver wants to download.</returns>
    public static async Task<IReadOnlyList<ManifestRecord>> DisplayManifest(IReadOnlyList<ManifestRecordDto> records)
    {
        if (records.Count > 0) return await DiveComputerDialogues.ShowAvailableDives(records) ?? [];
        await DiveComputerDialogues.ShowNoNewDivesToDownload();
        return [];
    }
}
