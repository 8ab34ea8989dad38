namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Tells a receiver, which fetches dives while the application is not in front, what it has to do. On systems without one the
/// requests reach nobody.
/// </summary>
public static class BackgroundLogDownloader
{
    private const string ReceiverClass = "cvi.device.communication.backgroundServices.BackgroundReceiver";

    private static readonly string Package = Deployment.Get("BackgroundPackage");

    /// <param name="deviceId">The dive computer's connection id. It goes out as it stands, whatever signs it has.</param>
    /// <param name="startTime">Of the newest dive that the log book has of it, see <see cref="GetMostRecentTimeStamp"/>.</param>
    public static void SetDiveComputer(string deviceId, long startTime)
    {
        Send($"set|{deviceId}|{startTime}");
        LogManager.Trace("Sent set dive computer", LogManager.LOGLEVEL.DEBUG);
    }

    public static void RemoveDiveComputer(string deviceId) => Send("remove|" + deviceId);

    public static void StartService() => Send("start");

    public static void StopService() => Send("stop");

    /// <param name="file">One that the receiver has made.</param>
    public static void DeleteFile(string deviceId, string file) => Send($"delete|{deviceId}|{file}");

    /// <summary>In Unix seconds; 0 when the log book has no dive of it.</summary>
    public static long GetMostRecentTimeStamp(DCDeviceAgent agent)
        => agent.CacheInterface.RetrieveDiveLogs()?.Select(dive => (long)(dive.DiveLogHeader?.Timestamp ?? 0)).DefaultIfEmpty().Max() ?? 0;

    private static void Send(string command) => AndroidIntentSender.SendIntent(ReceiverClass, Package, "data", command);
}
