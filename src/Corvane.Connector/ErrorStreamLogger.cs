using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Writes what the links tell about their traffic beside the lines to the application, and only if it asks for it.</summary>
internal sealed class ErrorStreamLogger : ILogger
{
    private static LogLevel _level = LogLevel.Warn;

    /// <param name="level">Support knows only 0 for nothing and 1 for everything.</param>
    public static void SetLevel(int level) => _level = level == 0 ? 0 : LogLevel.Spam;

    public void Log(LogLevel level, string message)
    {
        if (level <= _level) Console.Error.WriteLine($"[{level}]: {message}");
    }
}
