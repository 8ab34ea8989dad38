using System.Runtime.ExceptionServices;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches dives into the log book, in whichever form the dive computer hands them out.</summary>
public sealed class SelectiveQNFDownloadHandler(DCDeviceAgent agent, ILocalCache localCache) : DiveComputerDownloadHandler(agent)
{
    private protected override Task<DeviceResponse<byte[]>> Read(IDeviceCommunicator communicator, ManifestRecord record) => Agent.SupportedLogFormat switch
    {
        LogSupportedFormat.QuilletNativeFormat => communicator.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize),
        LogSupportedFormat.BrennicLike => communicator.GetSelectiveBrennicLogAsync(record.OpeningRecordAddress, record.MemorySize),
        _ => communicator.GetBrennicLogsAsync(compressed: true),
    };

    private protected override async Task DownloadSuccess(ManifestRecord record, DeviceResponse<byte[]> log)
    {
        var import = await localCache.UpsertLogDataAsync([log], log => GetDives(record, log), CancellationToken.None);
        if ((import.StoreError ?? (import.Failures is [var failure, ..] ? failure.Error : null)) is { } error) ExceptionDispatchInfo.Throw(error);
        foreach (var diveId in import.Ids)
        {
            Agent.DownloadsManagement.AddToSuccess(diveId, GetId(record));
            _ = localCache.BroadcastDiveIdAdded(diveId);
        }
    }

    /// <summary>Runs on any thread.</summary>
    private IEnumerable<DeliveredLog> GetDives(ManifestRecord record, DeviceResponse<byte[]> received)
    {
        switch (Agent.SupportedLogFormat)
        {
            case LogSupportedFormat.QuilletNativeFormat:
                return [new("cv-qnf", received.ExpandWholeDive(Agent), GetFileName(record), record)];

            case LogSupportedFormat.BrennicLike:
                DeliveredLog[] dives = [.. ImportDiveUtil.ReadCvLog(received.ExpandDive(Agent), GetFileName(record))];
                return dives.Length > 0 ? dives : throw new InvalidDataException("The log holds no whole dive.");

            default:
                return ImportDiveUtil.ReadCvLog(received.ExpandMemory(Agent), fileName: null);
        }
    }
}
