namespace Corvane.DeviceProtocol;

/// <summary>The log of the traffic with dive computers, apart from the application's own.</summary>
public static class Logger
{
    public static ILogger Default { get; } = new DefaultLogger();

    public static ILogger Current { get; set; } = Default;

    public static void Info(string message) => Log(LogLevel.Info, message);

    public static void Debug(string message) => Log(LogLevel.Debug, message);

    public static void Spam(string message) => Log(LogLevel.Spam, message);

    public static void Log(LogLevel level, string message) => Current.Log(level, message);
}
