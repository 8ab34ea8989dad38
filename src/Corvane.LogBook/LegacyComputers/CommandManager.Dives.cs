using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <content>Lists of dives, dives and diagnostics. Nothing else is asked in the middle of one of them.</content>
public sealed partial class CommandManager
{
    /// <summary>Each page of the list comes into this file.</summary>
    private const string MANIFEST_FILE_NAME = "manifest.cvman";

    private const uint LargestDiagnosticLog = 1_600_000;

    /// <summary>So long after the last log a connector may tell that the link has dropped, for which that log didn't come.</summary>
    private static readonly TimeSpan TimeForLoss = TimeSpan.FromSeconds(2);

    /// <summary>The page that has come last, until it is read.</summary>
    private byte[]? _page;

    /// <summary>Takes the logs that come in; none while none are expected.</summary>
    private OlderDownload? _download;
    private TaskCompletionSource _queueEnd = new();

    /// <summary>
    /// Reads the list of dives, which <see cref="OnManifestDownloadComplete"/> brings. The oldest dive computers have none:
    /// they give all their dives at once.
    /// </summary>
    public void StartDiveLogFlow()
    {
        if (_connection is not { } connection) return;
        if (!CurrentDiveComputer.IsSelectiveDiveLogSupported()) _ = DownloadMemory(connection);
        else if (connection.Dives.Count == 0) _ = ReadList(connection, ConnectorTransferState.BuildManifest, ConnectorTransferState.DiveLogTransfer);
        else Offer(connection.Dives, ConnectorTransferState.DiveLogTransfer);
    }

    /// <summary>Reads the list of dives anew, to choose diagnostics from.</summary>
    public void UploadDiagnosticsManifest()
    {
        if (_connection is { } connection) _ = ReadList(connection, ConnectorTransferState.DiagnosticsManifestTransfer, ConnectorTransferState.DiagnosticLogTransfer);
    }

    /// <summary>Fetches what the diver has chosen of the list that was read last: dives into the log book, diagnostics into files.</summary>
    public void DownloadAllDiveLogs(IEnumerable<ManifestRecord> records)
    {
        if (_connection is { } connection) _ = DownloadLogs(connection, [.. records]);
    }

    private static string Hexadecimal(uint number) => number.ToString("X", CultureInfo.InvariantCulture);

    private static ConnectorCommand FetchLog(uint address, uint size, string path, DiveComputer computer, bool isCompressed = true) => isCompressed
        ? ConnectorCommand.UploadCompressed(Hexadecimal(address), Hexadecimal(size), path, ConnectorCommand.DEFAULT_COMPRESSION_FORMAT, computer.Id)
        : ConnectorCommand.Upload(Hexadecimal(address), Hexadecimal(size), path, computer.Id);

    /// <summary>One dive. As much memory comes as is asked for, unless it is compressed.</summary>
    private static ConnectorCommand FetchDive(ManifestRecord record, string path, DiveComputer computer, bool isCompressed)
        => FetchLog(unchecked(record.OpeningRecordAddress + computer.QnfAddressOrSelectiveAddress()), record.MemorySize, path, computer, isCompressed);

    private static ConnectorCommand FetchDiagnostics(ManifestRecord record, string path, DiveComputer computer, bool isCompressed)
        => FetchLog(record.GetDiagnosticMemoryAddress(), isCompressed ? LargestDiagnosticLog : unchecked(5 * record.MemorySize), path, computer, isCompressed);

    /// <param name="afterwards">What is chosen from the list then.</param>
    private void Offer(IReadOnlyList<ManifestRecord> dives, ConnectorTransferState afterwards)
    {
        _connector!.State = afterwards;
        OnManifestDownloadComplete.Raise(dives);
    }

    private async Task ReadList(OlderConnection connection, ConnectorTransferState state, ConnectorTransferState afterwards)
    {
        var dives = new List<ManifestRecord>();
        var end = await InTurn(() => ReadPages(connection, state, dives));
        if (end == ManifestParser.ResultCodes.SUCCESS)
        {
            connection.Dives = dives;
            var computer = CurrentDiveComputer;
            if (uint.TryParse(computer.SerialNumber, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var serialNumber))
                await ManifestSaver.WriteManifestFile(connection.Session, computer.GetModelNameFromLoopbusDeviceVO(), serialNumber, dives);
        }
        else if (end is not null)
        {
            await DiveComputerDialogues.ShowUnknownListOfDives();
        }

        if (_connection == connection && (end == ManifestParser.ResultCodes.SUCCESS || dives.Count > 0)) Offer(dives, afterwards);
        else OnDivesDownloaded.Raise(new(0, IsComplete: false, null));
    }

    /// <summary>The same question brings one page after the other.</summary>
    /// <param name="dives">Gets those of all pages that could be read.</param>
    /// <returns>None when the list broke off.</returns>
    private async Task<ManifestParser.ResultCodes?> ReadPages(OlderConnection connection, ConnectorTransferState state, List<ManifestRecord> dives)
    {
        var known = new HashSet<uint>();
        var ask = ConnectorCommand.Upload(
            Hexadecimal(ManifestRecord.QUILLET_MANIFEST_LOCATION), Hexadecimal(ManifestParser.MANIFEST_SIZE), Path.Combine(connection.Folder, MANIFEST_FILE_NAME), ConnectorCommand.GATEWAY_DEVICE_ID);
        for (var pages = 0; pages < DiveManifestDownloadUtil.MostPages; pages++)
        {
            (_page, _connector!.State) = (null, state);
            await Ask(connection, ask);
            if (_page is not { } page) return null;
            var list = ManifestParser.GetManifestRecords(page);
            if (!list.Success) return list.ResultCode;
            ManifestRecord[] found = [.. list.ManifestRecords.Where(record => known.Add(record.StartTime))];
            dives.AddRange(found);
            if (found.Length == 0 || DiveManifestDownloadUtil.HasEmptySlot(page)) return ManifestParser.ResultCodes.SUCCESS;
        }

        dives.Clear();
        return ManifestParser.ResultCodes.FAIL_OUT_OF_RANGE;
    }

    private void TakePage()
    {
        if (_connection is { } connection) _page = PatientFile.ReadBytes(Path.Combine(connection.Folder, MANIFEST_FILE_NAME)).Value;
    }

    private Task DownloadMemory(OlderConnection connection)
    {
        var computer = CurrentDiveComputer;
        var path = Path.Combine(connection.Folder, DiveLogFileNameUtilLegacy.GetDiveLogFileName(computer, 0, MachinePorts.Clock.GetLocalNow().DateTime));
        return Run(new(connection, _localCache, new Dictionary<string, ManifestRecord>(), hasFinalRecords: true), () =>
        {
            _connector!.State = ConnectorTransferState.LegacyLogTransfer;
            return Ask(connection, FetchLog(computer.LogMemAddress, computer.LogMemSize, path, computer));
        });
    }

    private async Task DownloadLogs(OlderConnection connection, IReadOnlyList<ManifestRecord> records)
    {
        var computer = CurrentDiveComputer;
        var isDiagnostic = _connector!.State == ConnectorTransferState.DiagnosticLogTransfer;
        var files = records.ToDictionary(record => GetPath(connection, computer, record, isDiagnostic));
        var isCompressed = await CompressesLogs(computer, isDiagnostic);
        var download = new OlderDownload(connection, _localCache, files, hasFinalRecords: computer.LogMemAddress != ManifestRecord.LOG_START_ADDRESS_QNF, isCompressed);
        await Run(download, async () =>
        {
            foreach (var (path, record) in files)
                _connector!.QueueCommand(isDiagnostic ? FetchDiagnostics(record, path, computer, isCompressed) : FetchDive(record, path, computer, isCompressed));

            _queueEnd = new(TaskCreationOptions.RunContinuationsAsynchronously);
            using var end = connection.End.Register(EndQueue);
            _connector!.BeginUploadCommandQueue();
            await _queueEnd.Task;
            if (download.MayHaveBrokenOff)
                await MachinePorts.MainLoop.Delay(TimeForLoss, connection.End).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
        });
    }

    /// <summary>Only dive computers with native logs may be unable to. One that doesn't answer is asked for compressed logs, as all others are.</summary>
    private async Task<bool> CompressesLogs(DiveComputer computer, bool isDiagnostic)
    {
        if (!isDiagnostic && computer.QnfAddressOrSelectiveAddress() == ManifestRecord.LOG_START_ADDRESS_QUILLET) return true;
        var reply = await SendCommand(ConnectorCommand.ReadLogSupport(computer.Id));
        return !reply.Succeeded || reply.Response.StartsWith($"{(int)LogSupportKind.Compressed:X2}", StringComparison.Ordinal);
    }

    private static string GetPath(OlderConnection connection, DiveComputer computer, ManifestRecord record, bool isDiagnostic)
    {
        var start = DateTime.UnixEpoch.AddSeconds(record.StartTime);
        return isDiagnostic
            ? Path.Combine(connection.DiagnosticsFolder, DiveLogFileNameUtilLegacy.GetDiagnosticLogFileName(computer, record.DiveNumber, start))
            : Path.Combine(connection.Folder, DiveLogFileNameUtilLegacy.GetDiveLogFileName(computer, record.DiveNumber, start));
    }

    private async Task Run(OlderDownload download, Func<Task> fetch)
    {
        using var dives = new AwaitedDives(_selection, _localCache);
        await InTurn(async () =>
        {
            if (download.Connection != _connection) return false;
            _download = download;
            await fetch();
            _download = null;
            return true;
        });
        var end = await download.End();
        if (end.Count > 0) MachinePorts.Usage.RegisterBluetoothEvent(BluetoothEvents.BT_DiveDownload, CurrentDiveComputer.ToCachedLinkedDevice().ForUsage, end.Count, isOlder: true);
        OnDivesDownloaded.Raise(end);
    }

    /// <summary>Among several logs, one that fails is no error of the connector.</summary>
    private void NoteStatus(LinkStatusInfoEventArgs status)
    {
        if (status.Code == LinkStatusCode.RECEIVE_FILE_WRITE_ERROR) _download?.CannotWrite();
    }

    private void TakeLog(DiveLogDownloadedEventArgs log) => _download?.Take(log);

    private void EndQueue() => _queueEnd.TrySetResult();
}
