namespace Corvane.SyncFramework.Orrery;

/// <summary>The framework's own log, of which the application's log gets only what matters.</summary>
public static class OrreryLog
{
    /// <summary>The least important lines that are written, as a <see cref="OrreryLogLevel"/>.</summary>
    public static int Level { get; private set; } = (int)OrreryLogLevel.Error;

    public static void SetLogLevel(int level) => Level = level;

    public static void Log(string message, OrreryLogLevel level)
    {
        if (Level >= (int)level) LogManager.Trace(message, LogManager.LOGLEVEL.GENERAL);
    }

    public static void Error(string message) => Log(message, OrreryLogLevel.Error);

    public static void Info(string message) => Log(message, OrreryLogLevel.Info);

    public static void Debug(string message) => Log(message, OrreryLogLevel.Debug);

    public static void Spam(string message) => Log(message, OrreryLogLevel.Spam);
}
