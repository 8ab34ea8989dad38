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
        var diveIds = await localCache.Store(log, received => received.ReadDives(Agent.SupportedLogFormat, DataPath, GetFileName(record), record));
        foreach (var diveId in diveIds)
        {
            Agent.DownloadsManagement.AddToSuccess(diveId, GetId(record));
            _ = localCache.BroadcastDiveIdAdded(diveId);
        }
    }
}
