using Corvane.DeviceProtocol;
using Corvane.Dives;
using static Corvane.LogBook.DiveComputers.DiveComputerDownloadHandlerFactory;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches dives from a dive computer, one command of its queue for each.</summary>
/// <remarks>For the main thread.</remarks>
public static class DiveLogDownloadUtil
{
    /// <summary>What a dive computer holds that gives out its whole memory at once.</summary>
    private static readonly ManifestRecord[] WholeMemory = [new()];

    /// <summary>Dives that wait to be fetched already are left out. What goes wrong is told by the agent's relay.</summary>
    /// <param name="agent">Of the dive computer.</param>
    /// <param name="records">Are fetched in this order. A dive computer of the oldest kind gives out all its dives, whatever stands here.</param>
    /// <param name="handler">Of this download alone.</param>
    /// <returns>Ends with the download, however that ends.</returns>
    public static async Task DownloadSelectedDives(DCDeviceAgent agent, IEnumerable<ManifestRecord> records, DiveComputerDownloadHandler handler)
    {
        var device = agent.ConnectedDevice;
        if (!CanDownload(agent, handler))
        {
            agent.ConnectionRelay.ReportDiveComputerResponse(AgentCommand.Failure<DeviceResponse<bool>>("dc_bt/no_download_method", errorCode: 800));
            return;
        }

        ManifestRecord[] wanted = [.. records];
        MachinePorts.Usage.RegisterBluetoothEvent(BluetoothEvents.BT_DiveDownload, agent.CachedLinkedDevice.ForUsage, wanted.Length);
        List<Task<CommandEnd>> downloads =
        [
            .. (DCAgentUtil.GivesSingleDives(agent) ? wanted : WholeMemory).Where(handler.AddToPendingDownloadList).Select(record => Download(agent, record, handler)),
        ];
        var closing = agent.DCCommandQ.AddToQueue(handler.DownloadEndType, () => Close(handler), cannotSkip: true);
        var ends = await Task.WhenAll(downloads);
        await handler.Stored;
        if (await closing != CommandEnd.Dropped || handler.HasFailed || agent.Session.Cancellation.IsCancellationRequested) return;
        // The diver has cancelled the rest, or the dive computer has gone while no dive was on the line.
        if (ends.Contains(CommandEnd.Dropped) && agent.ConnectedDevice != device) handler.DownloadFailure(AgentCommand.Interrupted<BaseResponse>());
        else handler.DownloadComplete();
    }

    /// <summary>The dives that the log book doesn't have and that don't wait to be fetched, the newest first.</summary>
    public static IReadOnlyList<ManifestRecord> GetUnQueuedDives(DCDeviceAgent agent)
    {
        var records = DiveManifestDownloadUtil.FilterOutOverlappedDives(agent.ManifestCache);
        records = DiveManifestDownloadUtil.FilterOutDownloadedDivesFromList(records, agent.CacheInterface.RetrieveDiveLogs());
        records = DiveManifestDownloadUtil.FilterOutTestDivesForAutoDownload(records);
        return [.. records.Where(record => !agent.DownloadsManagement.IsInDownloadQueue(DiveComputerDownloadHandler.GetId(record)))];
    }

    /// <summary>Reads the dive computer's list of dives when its turn comes. Until then, and after a failure, the former list stays.</summary>
    public static Task QueueManifest(DCDeviceAgent agent) => agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_DIVE_COMPUTER_MANIFEST, async () =>
    {
        await DiveManifestDownloadUtil.RetrieveManifest(agent);
        agent.ConnectionRelay.SetTransferProgress(0, 0);
    });

    /// <summary>What a dive computer does by itself when it is connected: its list, and the new dives if the diver wants that.</summary>
    internal static void AutoDownloadCommandInitialize(DCDeviceAgent agent, DiveComputerDownloadHandlerFactory handlerFactory)
    {
        if (agent.DCCommandQ.Contains(CommandEvent.DOWNLOAD_LOG)) return;
        _ = QueueManifest(agent);
        if (agent.CustomDiveComputer.AutoDownload != 0)
            agent.DCCommandQ.AddToQueue(CommandEvent.QUEUE_DOWNLOADS, () => DownloadNonDownloadedDives(agent, handlerFactory.GetHandler(agent, TypeOfHandler.QNF)));
    }

    private static void DownloadNonDownloadedDives(DCDeviceAgent agent, DiveComputerDownloadHandler handler)
    {
        // What the dive computer holds may be damaged, too, and would come again with each connection.
        var withoutLog = agent.CacheInterface.RetrieveDiveLogs()?.Where(DiveManifestDownloadUtil.LacksLog).Select(dive => dive.DiveLogHeader.Timestamp) ?? [];
        ManifestRecord[] records = [.. GetUnQueuedDives(agent).ExceptBy(withoutLog, record => record.StartTime)];
        if (records.Length > 0) _ = DownloadSelectedDives(agent, records, handler);
        else agent.ConnectionRelay.SetTransferProgress(0, 0);
    }

    /// <summary>Only the newer dive computers have logs that make sense as files.</summary>
    private static bool CanDownload(DCDeviceAgent agent, DiveComputerDownloadHandler handler) => agent.SupportedLogFormat == LogSupportedFormat.QuilletNativeFormat
        || (handler is SelectiveQNFDownloadHandler
            && (DCAgentUtil.GivesSingleDives(agent) || agent.ConnectedDevice?.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetBrennicLogsAsync)) != false));

    private static async Task<CommandEnd> Download(DCDeviceAgent agent, ManifestRecord record, DiveComputerDownloadHandler handler)
    {
        var end = await agent.DCCommandQ.AddToQueue(handler.DownloadStartType, () => handler.TransferFunction(record));
        if (end == CommandEnd.Done) return end;
        handler.RemoveFromPendingDownloadList(record);
        // Cancelled is not complete.
        agent.DCCommandQ.RemoveCommandsById(handler.DownloadEndType);
        return end;
    }

    private static async Task Close(DiveComputerDownloadHandler handler)
    {
        await handler.Stored;
        if (!handler.HasFailed) handler.DownloadComplete();
    }
}
