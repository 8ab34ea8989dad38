namespace Corvane.LogBook.Support;

/// <summary>Shows the application in one language after the other, until it is stopped. Lives on the main thread.</summary>
public static class LanguageCycle
{
    private static CancellationTokenSource? _stop;

    public static bool IsRunning => _stop is not null;

    /// <summary>Does nothing if the languages are changing already.</summary>
    /// <param name="seconds">How long each language is shown, at least one second.</param>
    public static void Start(int seconds)
    {
        LogManager.Trace("Start Language Cycle", LogManager.LOGLEVEL.GENERAL);
        if (IsRunning) return;
        _stop = new();
        _ = Run(TimeSpan.FromSeconds(Math.Max(1, seconds)), _stop.Token);
    }

    public static void Stop()
    {
        LogManager.Trace("Stop Language Cycle", LogManager.LOGLEVEL.GENERAL);
        _stop?.Cancel();
        _stop = null;
    }

    private static async Task Run(TimeSpan pause, CancellationToken stop)
    {
        var languages = LocalizeHelper.GetAllLanguages;
        try
        {
            for (var i = 0; ; i = (i + 1) % languages.Count)
            {
                await MachinePorts.MainLoop.Delay(pause, stop);
                Settings.DisplayLanguage = languages[i];
            }
        }
        catch (OperationCanceledException)
        {
            // The last language stays.
        }
    }
}
