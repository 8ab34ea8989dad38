/*
 * Picks the colour for the time and level in DefaultLogger's lines; Spam and undefined levels get
 * white.
 */
namespace Corvane.DeviceProtocol;

public static class LoggerTools
{
    public static ConsoleColor GetColor(LogLevel level) => level switch
    {
        LogLevel.Error => ConsoleColor.Red,
        LogLevel.Warn => ConsoleColor.Yellow,
        LogLevel.Info => ConsoleColor.Green,
        LogLevel.Debug => ConsoleColor.Cyan,
        _ => ConsoleColor.White,
    };
}
