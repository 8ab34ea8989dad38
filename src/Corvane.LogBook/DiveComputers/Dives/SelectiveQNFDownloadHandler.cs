/*
 * Requests a dive's log from the dive computer and stores its dives in the local cache; both steps
 * choose by the agent's supported log format, so a format added to one needs its match in the
 * other.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches dives into the log book, in whichever form the dive computer hands them out.</summary>
public sealed class SelectiveQNFDownloadHandler(DCDeviceAgent agent, ILocalCache localCache) : DiveComputerDownloadHandler(agent)
{
    /// <summary>
    /// The last case takes nothing from the record: it asks for the whole log memory, not one dive.
    /// </summary>
    private protected override Task<DeviceResponse<byte[]>> Read(IDeviceCommunicator communicator, ManifestRecord record) => Agent.SupportedLogFormat switch
    {
        LogSupportedFormat.QuilletNativeFormat => communicator.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize),
        LogSupportedFormat.BrennicLike => communicator.GetSelectiveBrennicLogAsync(record.OpeningRecordAddress, record.MemorySize),
        _ => communicator.GetBrennicLogsAsync(compressed: true),
    };

    /// <summary>
    /// Parsing runs inside the store call, possibly on another thread, and a log cut short fails
    /// the returned task. Only the native form uses the record and takes its file name unparsed.
    /// </summary>
    private protected override Task DownloadSuccess(ManifestRecord record, DeviceResponse<byte[]> log)
        => localCache.Store(log, received => received.ReadDives(Agent.SupportedLogFormat, DataPath, GetFileName(record), record));
}
