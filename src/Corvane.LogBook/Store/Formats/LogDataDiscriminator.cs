namespace Corvane.LogBook.Store;

/// <summary>Finds the handler of a raw log's format.</summary>
internal static class LogDataDiscriminator
{
    private static readonly Dictionary<string, ILogDataFormatHandler> Handlers = new ILogDataFormatHandler[]
    {
        new CVLogByteDataFormatHandler(),
        new CVLogDataBrennicStyleFormatHandler(),
        new CVLogCloudDBFormatHandler(),
        new LogDataUddfFormatHandler(),
    }.ToDictionary(handler => handler.FormatName, StringComparer.OrdinalIgnoreCase);

    public static ILogDataFormatHandler? GetFormatHandler(string? formatId)
    {
        if (formatId is not null && Handlers.TryGetValue(formatId, out var handler)) return handler;
        LogManager.Trace($"LogDataDiscriminator.GetFormatHandler: Format {formatId} not supported", LogManager.LOGLEVEL.DEBUG);
        return null;
    }

    /// <summary>False for a log that a later installation may read: that it does not decode here is no damage.</summary>
    public static bool Knows(log_data row) => GetFormatHandler(row.format) is { } handler && row.format_version <= handler.Version;
}
