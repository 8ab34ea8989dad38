using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>One download: how a dive is read, where it goes, and which dives had to be left out.</summary>
/// <remarks>For the main thread.</remarks>
public abstract class DiveComputerDownloadHandler
{
    private readonly int _downloadType;
    private readonly List<ManifestRecord> _skippedRecords = [];

    private protected DiveComputerDownloadHandler(DCDeviceAgent agent, int downloadType = DownloadResponse.Log) => (Agent, _downloadType) = (agent, downloadType);

    /// <summary>The command that fetches a dive.</summary>
    public string DownloadStartType => IsDiagnostic ? CommandEvent.DOWNLOAD_DIAG_LOG : CommandEvent.DOWNLOAD_LOG;

    /// <summary>The command that ends the download.</summary>
    public string DownloadEndType => IsDiagnostic ? CommandEvent.DOWNLOAD_DIAG_LOGS_COMPLETE : CommandEvent.DOWNLOAD_LOGS_COMPLETE;

    /// <summary>The download has failed: what was not yet fetched was given up.</summary>
    internal bool HasFailed { get; private set; }

    /// <summary>Ends when what has been read is stored. Never fails.</summary>
    internal Task Stored { get; private set; } = Task.CompletedTask;

    private protected DCDeviceAgent Agent { get; }

    private protected string DataPath => Agent.Session.Account.Config.DataPath;

    private protected int SkippedRecordCount => _skippedRecords.Count;

    private bool IsDiagnostic => _downloadType == DownloadResponse.Diagnostics;

    /// <summary>False when the dive waits to be fetched already.</summary>
    internal bool AddToPendingDownloadList(ManifestRecord record)
    {
        var id = GetId(record);
        if (IsDiagnostic ? Agent.DownloadsManagement.IsInDiagnosticQueue(id) : Agent.DownloadsManagement.IsInDownloadQueue(id)) return false;
        Agent.DownloadsManagement.Add(id, IsDiagnostic);
        return true;
    }

    internal void RemoveFromPendingDownloadList(ManifestRecord record) => Agent.DownloadsManagement.Remove(GetId(record), IsDiagnostic);

    /// <summary>Reads one dive. It is stored while the next one is being read, since the line sets the pace.</summary>
    internal async Task TransferFunction(ManifestRecord record)
    {
        // All dives are in the queue by then.
        await MachinePorts.MainLoop.NextFrame();
        var log = await Agent.Ask(communicator => Read(communicator, record));
        await Stored;
        Stored = Keep(record, log);
    }

    /// <summary>Gives up the rest of the download.</summary>
    internal void DownloadFailure(IDeviceResponse cause)
    {
        HasFailed = true;
        var response = new DownloadResponse { DownloadType = _downloadType, ExplainsItself = cause is DownloadResponse { ExplainsItself: true } }.PropagateErrorFrom(cause);
        response.ErrorCode = DeviceResponseCodes.FATAL_ERROR;
        // The diver has closed the account.
        if (cause.Exception is not OperationCanceledException) Agent.ConnectionRelay.ReportDiveComputerResponse(response);
        Agent.DCCommandQ.RemoveCommandsById(DownloadStartType);
        Agent.DCCommandQ.RemoveCommandsById(DownloadEndType);
    }

    /// <summary>Everything that could be fetched has been.</summary>
    internal virtual void DownloadComplete()
    {
        if (_skippedRecords.Count > 0) ReportSkipDiveDownloadResultsToAgent();
    }

    private protected abstract Task<DeviceResponse<byte[]>> Read(IDeviceCommunicator communicator, ManifestRecord record);

    /// <summary>Runs in the account's session. Fails for a log that is not whole: it could replace a good copy.</summary>
    private protected abstract Task DownloadSuccess(ManifestRecord record, DeviceResponse<byte[]> log);

    /// <summary>One message for all dives that were left out.</summary>
    private protected void ReportSkipDiveDownloadResultsToAgent() => Agent.ConnectionRelay.ReportDiveComputerResponse(new DownloadResponse
    {
        ErrorCode = DeviceResponseCodes.OUT_OF_RANGE,
        ExplainsItself = true,
        ErrorMessage = LocalizeHelper.Format("dc_bt/f_dives_left_out_0", string.Join(", ", _skippedRecords.Select(record => "#" + record.DiveNumber))),
    });

    /// <summary>As log files are called. It can name a file.</summary>
    private protected string GetFileName(ManifestRecord record) => SafeFileName.FromText(DiveLogFileNameUtils.GetDiveLogFileName(
        DiveLogSerialNumberUtil.SerialNumberToHex(Agent.SerialNumber),
        FirmwareDataSupport.GetProductModelNameFromFWID(Agent.CachedLinkedDevice.FWID),
        (int)record.DiveNumber,
        DateTime.UnixEpoch.AddSeconds(record.StartTime)));

    internal static string GetId(ManifestRecord record) => record.StartTime.ToString(CultureInfo.InvariantCulture);

    /// <summary>However it ends, the dive doesn't wait any more.</summary>
    private async Task Keep(ManifestRecord record, DeviceResponse<byte[]> log)
    {
        if (!HasFailed)
        {
            var response = log.Success ? await Store(record, log) : log;
            if (response.Success) Agent.ConnectionRelay.ReportDiveComputerResponse(new DownloadResponse { Success = true, DownloadType = _downloadType });
            else if (response.ErrorCode == DeviceResponseCodes.OUT_OF_RANGE && DCAgentUtil.GivesSingleDives(Agent)) _skippedRecords.Add(record);
            else DownloadFailure(response);
        }

        RemoveFromPendingDownloadList(record);
    }

    /// <summary>A damaged dive is left out. But a full disk takes no other dive either.</summary>
    private async Task<BaseResponse> Store(ManifestRecord record, DeviceResponse<byte[]> log)
    {
        try
        {
            // A dive that arrives after its account was closed is dropped.
            await Agent.Session.Run(_ => DownloadSuccess(record, log));
            return log;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive #{record.DiveNumber} was not stored: {ex}", LogManager.LOGLEVEL.ERROR);
            var concernsAll = ReceivedLog.ConcernsAllDives(ex);
            return new DownloadResponse
            {
                ErrorCode = concernsAll ? DeviceResponseCodes.FATAL_ERROR : DeviceResponseCodes.OUT_OF_RANGE,
                ExplainsItself = concernsAll,
                ErrorMessage = concernsAll ? LocalizeHelper.Format("dc_bt/f_dives_not_saved_0", WriteObstacle.Describe(ex)) : ex.Message,
                Exception = ex,
            };
        }
    }
}
