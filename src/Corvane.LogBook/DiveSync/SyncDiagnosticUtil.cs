namespace Corvane.LogBook.DiveSync;

/// <summary>Tells support what a run has done.</summary>
internal static class SyncDiagnosticUtil
{
    public static void Log(string message, SyncProcessContext? context)
    {
        LogManager.Trace(message, LogManager.LOGLEVEL.DEBUG);
        context?.Logs.Add(message);
    }
}
