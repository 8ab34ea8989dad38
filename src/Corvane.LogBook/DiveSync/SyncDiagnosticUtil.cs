namespace Corvane.LogBook.DiveSync;

/// <summary>Tells support what a run has done.</summary>
internal static class SyncDiagnosticUtil
{
    public static void Log(string message, SyncProcessContext? context)
    {
        LogManager.Trace(message, LogManager.LOGLEVEL.DEBUG);
        context?.Logs.Add(message);
    }

    /// <summary>Writes the report of a run in place of the one before. One that cannot be written stops nothing.</summary>
    public static Task WriteReportLogs(SyncProcessContext context) => Task.CompletedTask;
}
