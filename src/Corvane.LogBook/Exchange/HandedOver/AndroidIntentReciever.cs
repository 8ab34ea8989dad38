namespace Corvane.LogBook.Exchange;

internal static class AndroidIntentReciever
{
    /// <summary>What has started this application; none when it was the diver, or when the system doesn't tell.</summary>
    public static AndroidIntent? GetIntent()
    {
        try
        {
            return MachinePorts.Intents.Starting is { } intent ? new(intent) : null;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"What started the application is unknown: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }
}
