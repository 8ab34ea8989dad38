
namespace Corvane.DeviceProtocol.Mobile;

/// <content>Files from and for the dive computer.</content>
public sealed partial class LegacyTransport
{
    private async Task<Outcome> Upload(Memory memory, LoopbusTransport requests, ConnectorTransferState? purpose)
    {
        Tell("200,Downloading from dive computer...");
        TellProgress(TransferDirection.Receive, 0, 0);
        var reply = await requests.UploadExactlyAsync(memory.Format, memory.Address, memory.Size, received => TellProgress(TransferDirection.Receive, received, (int)memory.Size));
        if (reply.Response is not { } content)
        {
            LogManager.Trace($"Receive failed: {reply.ErrorMessage}", LogManager.LOGLEVEL.ERROR);
            return new(false, "255,Download from dive computer failed.");
        }

        try
        {
            await Task.Run(() =>
            {
                Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(memory.FilePath))!);
                WholeFile.Write(memory.FilePath, content);
            });
        }
        catch (Exception ex)
        {
            LogManager.Trace($"[LoopbusTransport] Write log error: {ex}", LogManager.LOGLEVEL.ERROR);
            return new(false, "265,Write download data to file failed.");
        }

        TellOfFile(memory, purpose);
        return new(true, "205,Download from dive computer complete.");
    }

    private void TellOfFile(Memory memory, ConnectorTransferState? purpose)
    {
        switch (purpose)
        {
            case null:
                OnDiveLogDownloadComplete.Raise(DiveLogDownloadedEventArgs.OfDive(memory.FilePath, memory.Address));
                break;
            case ConnectorTransferState.BuildManifest or ConnectorTransferState.DiagnosticsManifestTransfer:
                OnBuildingManifest.Raise();
                break;
            case ConnectorTransferState.LegacyLogTransfer:
                OnDiveLogDownloadComplete.Raise(new(memory.FilePath, DiveLogDownloadedEventArgs.LEGACY_LOG_FORMAT));
                break;
        }
    }

    private async Task<Outcome> Download(DownloadCommand command, LoopbusTransport requests)
    {
        var content = await Task.Run(() => PatientFile.ReadBytes(command.FilePath).Value);
        Tell("305,Sending to dive computer...");
        TellProgress(TransferDirection.Send, 0, 0);
        _connection.ChangeBTLEPriority(LEPriority.HIGH_POWERED);
        _connection.EnableLogging(false);
        byte[]? verdict;
        try
        {
            var reply = await requests.DownloadAsync(0, command.MemAddress, content, sent => TellProgress(sent.Direction, sent.TransferredBytes, sent.TotalBytes), progressAction: null);
            verdict = reply.Response?.ParamRecords;
        }
        finally
        {
            _connection.EnableLogging(true);
            _connection.ChangeBTLEPriority(LEPriority.BALANCED);
        }

        if (verdict is [0, ..]) OnFirmwareUploadComplete.Raise();
        return verdict switch
        {
            [0, ..] => new(true, "310,Send to dive computer complete."),
            [1, ..] => new(false, "365,Send data failed CRC check."),
            [2, ..] => new(false, "375,Send data version rejected by dive computer."),
            _ => new(false, "350,Send to dive computer failed."),
        };
    }

    private void TellProgress(TransferDirection direction, int complete, int total) => TransferProgress.Raise(new(direction, complete, total));

    /// <summary>A piece of the dive computer's memory, and the file that it becomes.</summary>
    private sealed record Memory(uint Address, uint Size, string FilePath, int Format);
}
