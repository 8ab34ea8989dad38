/*
 * Sends one text as the only extra of a broadcast to a single class in a single package. Nothing
 * comes back, so callers learn of a failure only from the log.
 */
namespace Corvane.Foundation;

public static class AndroidIntentSender
{
    /// <summary>Sends a text to another application. A failure is only logged.</summary>
    /// <param name="appId">The receiver's class.</param>
    public static void SendIntent(string appId, string packageId, string key, string value)
    {
        Trace($"app id: {appId}, key: {key}, value: {value}");
        try
        {
            // Where the port is NoIntents, this throws NotSupportedException, which ends in the
            // catch below.
            MachinePorts.Intents.Broadcast(new(appId + ".ACTION_SEND")
            {
                Extras = new Dictionary<string, object> { [key] = value },
                Component = (packageId, appId),
                IsNewTask = true,
            });
            Trace("Sent broadcast");
        }
        catch (Exception ex)
        {
            Trace("Failed to send intent: " + ex.Message);
        }

        Trace("Complete Send intent");
    }

    private static void Trace(string line) => LogManager.Trace(line, LogManager.LOGLEVEL.DEBUG);
}
