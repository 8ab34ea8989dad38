namespace Corvane.DeviceProtocol;

public enum LogSupportKind : uint
{
    NotSupported = 0,
    Compressed = 1,
    Uncompressed = 2,
}

/// <summary>How a dive computer hands out its logs.</summary>
public sealed record QuerySupportedLogFormatResult(LogSupportKind SupportKind, uint MemoryAddress);
