using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Writes what the links tell about their traffic beside the lines to the application, and only if it asks for it.</summary>
internal sealed class ErrorStreamLogger : ILogger
{
    public static LogLevel Level { get; set; } = LogLevel.Warn;

    public void Log(LogLevel level, string message)
    {
        if (level <= Level) Console.Error.WriteLine($"[{level}]: {message}");
    }
}
