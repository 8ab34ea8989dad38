using System.Net.Sockets;

namespace Corvane.LogBook.Cloud;

// The time by which calls are signed.
internal sealed partial class LambdAuthLogin
{
    private static readonly TimeSpan LongestWaitForTime = TimeSpan.FromSeconds(1);

    /// <summary>Asks the time server, before a call that the diver waits for. Without an answer the clock stays as it is.</summary>
    public async Task RefreshAwsClockCorrection(CancellationToken cancellation = default)
    {
        if (_deployment.TimeServer.Length == 0) return;
        try
        {
            RemoteDateTime.Set(await NetworkTimeService.GetNetworkTime(_deployment.TimeServer, LongestWaitForTime, cancellation));
        }
        catch (Exception ex) when (ex is SocketException or TimeoutException or FormatException)
        {
            LogManager.Trace(ex.Message, LogManager.LOGLEVEL.ERROR);
        }
    }
}
