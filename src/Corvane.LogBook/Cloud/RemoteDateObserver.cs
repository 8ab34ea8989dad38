namespace Corvane.LogBook.Cloud;

/// <summary>Corrects the clock by which edits are stamped, whenever the cloud tells how far the device's is off.</summary>
internal static class RemoteDateObserver
{
    /// <param name="timeOffsetMs">0 is no news, not even that the cloud was reached.</param>
    public static void UpdateClock(long timeOffsetMs)
    {
        if (timeOffsetMs == 0) return;
        RemoteDateTime.SetOffsetMs(timeOffsetMs);
        InternetVerifier.SetOnline(true);
    }
}
