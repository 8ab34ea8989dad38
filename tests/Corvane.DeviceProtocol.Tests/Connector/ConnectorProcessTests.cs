using System.Diagnostics;
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class ConnectorProcessTests
{
    [Fact]
    public async Task A_connector_that_complains_and_never_reads_holds_nobody_up()
    {
        var complaints = 0;
        var hasSpoken = new TaskCompletionSource();
        var daemon = new BTDesktopDaemon(_ => { }, () => ConnectorProcess.Start(DoomedProcess.ProgramPath, ["-j"], "connector.json", _ => Interlocked.Increment(ref complaints)));
        try
        {
            daemon.OnScanFinished += (_, _) => hasSpoken.SetResult();
            var watch = Stopwatch.StartNew();
            // More than any pipe holds.
            for (var i = 0; i < 100; i++) daemon.SendCommand(new SendBlockCommand { CommandName = Command.SENDBLOCK, Data = new byte[10_000] });
            Assert.True(watch.Elapsed < TimeSpan.FromSeconds(5));
            await hasSpoken.Task.WaitAsync(TimeSpan.FromSeconds(20));
            Assert.True(complaints >= 9_000);

            watch.Restart();
            await daemon.DisposeAsync();
            Assert.InRange(watch.Elapsed, TimeSpan.FromSeconds(0.9), TimeSpan.FromSeconds(5));
            Assert.True(SpinWait.SpinUntil(() => !daemon.ProcessIsRunning, TimeSpan.FromSeconds(5)));
        }
        finally
        {
            BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        }
    }
}
