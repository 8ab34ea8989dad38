using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Saves the logs of dives as files in a folder that the diver chooses. Another log book can import them.</summary>
public sealed class QNFToFileDownloadHandler(DCDeviceAgent agent) : DiveComputerDownloadHandler(agent)
{
    private string? _folder;

    /// <summary>False when the diver chooses none: then there is nothing to download.</summary>
    public async Task<bool> SetFilePath()
    {
        var choice = await CVCFileBrowser.OpenFolderPanelAsync("file/save_path", DataPath);
        if (!choice.IsCanceled) _folder = choice.Path;
        return !choice.IsCanceled;
    }

    private protected override Task<DeviceResponse<byte[]>> Read(IDeviceCommunicator communicator, ManifestRecord record)
        => communicator.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize);

    private protected override Task DownloadSuccess(ManifestRecord record, DeviceResponse<byte[]> log) => Task.Run(() =>
        WholeFile.Write(Path.Combine(_folder ?? throw new InvalidOperationException("There is no folder for the logs."), GetFileName(record)), log.ExpandWholeDive(DataPath)));
}
