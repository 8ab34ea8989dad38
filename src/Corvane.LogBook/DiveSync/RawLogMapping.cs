using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Raw logs as the log book, the cloud and sync each see them.</summary>
internal static class RawLogMapping
{
    public static LogDataDTO LogDataToDto(log_data log, int headerMode)
    {
        var dto = log.ToJson().FromJson<LogDataDTO>()!;
        (dto.header_mode, dto.source_device) = (headerMode, Settings.DeviceUniqueIdentifier);
        return dto;
    }

    /// <summary>The row without what only the cloud knows.</summary>
    public static log_data DTOToLogData(LogDataDTO dto) => dto.ToJson().FromJson<log_data>()!;

    public static LogDataSyncItem MapLogData(log_data log) => new()
    {
        log_id = log.log_id,
        format = log.format,
        created_unixtime = log.created_unixtime,
        modified_unixtime = log.modified_unixtime,
    };

    public static IReadOnlyList<LogDataSyncItem> MapSyncItemResponseToSyncItems(GetLogDataResponse response)
        => [.. (response.Logs ?? []).Where(log => !string.IsNullOrEmpty(log?.log_id)).Select(MapLogData)];

    /// <summary>Makes the record of changes for a log that has none yet.</summary>
    public static SyncV3Metadata MapLogDataSyncItemToSyncV3Metadata(LogDataSyncItem item) => new()
    {
        Id = item.log_id,
        LastModifiedDevice = Settings.DeviceUniqueIdentifier,
        LastModifiedServerTime = DateTime.UnixEpoch.AddSeconds(item.modified_unixtime),
        CreatedDevice = Settings.DeviceUniqueIdentifier,
        CreatedTime = DateTime.UnixEpoch.AddSeconds(item.created_unixtime),
    };
}
