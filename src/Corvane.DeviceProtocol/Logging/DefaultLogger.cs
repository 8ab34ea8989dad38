/*
 * Filters lines by level, then writes each in several pieces, with the time taken from the shared
 * clock.
 */
using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <summary>Writes to the standard output, each line with its time, its level and the level's colour.</summary>
public sealed class DefaultLogger : ILogger
{
    private static readonly Lock Line = new();

    public LogLevel Level { get; } = LogLevel.Info;

    public void Log(LogLevel level, string message)
    {
        // A higher number is less severe: with Level at Info (3), Debug (4) and Spam (5) are
        // dropped.
        if (level > Level) return;
        var time = MachinePorts.Clock.GetLocalNow().ToString("HH:mm:ss.fff", CultureInfo.InvariantCulture);
        // The colour belongs to the whole console, so one lock serves all instances.
        lock (Line)
        {
            var colour = Console.ForegroundColor;
            Console.ForegroundColor = LoggerTools.GetColor(level);
            Console.Write($"[{time}] [{level.ToString().ToUpperInvariant(),-5}]");
            Console.ForegroundColor = ConsoleColor.Gray;
            Console.Write("  ");
            Console.ForegroundColor = colour;
            Console.WriteLine(message);
        }
    }
}
