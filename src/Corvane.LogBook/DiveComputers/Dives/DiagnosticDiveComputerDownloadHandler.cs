using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches what a dive computer has noted about itself during dives, into files for support.</summary>
public sealed class DiagnosticDiveComputerDownloadHandler(DCDeviceAgent agent) : DiveComputerDownloadHandler(agent, DownloadResponse.Diagnostics)
{
    public const string FolderName = "DiagnosticLog";
    private const string ArchiveName = "DiagnosticLogs.zip";

    private bool _hasFiles;

    private string Folder => Path.Combine(DataPath, FolderName);

    /// <summary>Hands all files in one archive to whoever can send them to support, and removes them then.</summary>
    /// <param name="account">Whose files they are.</param>
    /// <param name="share">Gets the path of the archive, which is gone afterwards.</param>
    internal static async Task Share(Accounts.UserAccount account, Func<string, Task> share)
    {
        var folder = Path.Combine(account.Config.DataPath, FolderName);
        using var scratch = new ScratchFolder();
        await share(await Task.Run(() => ZipUtil.CreateZipFileFromFolder(folder, ArchiveName, scratch.Path)));
        foreach (var file in Directory.GetFiles(folder)) FileUtil.Discard(file);
    }

    internal override void DownloadComplete()
    {
        if (SkippedRecordCount > 0) ReportSkipDiveDownloadResultsToAgent();
        if (!HasFailed && _hasFiles) DialogManagerTool.Add(() => DiveComputerDialogues.ShowDiagnosticDownloadComplete(Folder), QueuePriority.Medium);
    }

    private protected override Task<DeviceResponse<byte[]>> Read(IDeviceCommunicator communicator, ManifestRecord record)
        => communicator.GetSelectiveDiagnosticLogAsync(record.OpeningRecordAddress, record.MemorySize);

    private protected override async Task DownloadSuccess(ManifestRecord record, DeviceResponse<byte[]> log)
    {
        await Task.Run(() =>
        {
            Directory.CreateDirectory(Folder);
            WholeFile.Write(Path.Combine(Folder, GetFileName(record) + ".diag"), log.ExpandDive(DataPath));
        });
        _hasFiles = true;
    }
}
