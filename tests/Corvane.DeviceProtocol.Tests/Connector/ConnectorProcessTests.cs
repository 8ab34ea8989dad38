using System.Diagnostics;
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class ConnectorProcessTests
{
    /// <summary>Whoever is held up here is so for ever; a busy machine only takes its time.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(1);

    [Fact]
    public async Task A_connector_that_complains_and_never_reads_holds_nobody_up()
    {
        var complaints = 0;
        var hasSpoken = new TaskCompletionSource();
        var daemon = new BTDesktopDaemon(_ => { }, () => ConnectorProcess.Start(ChattyConnector.ProgramPath, ["-j"], "connector.json", _ => Interlocked.Increment(ref complaints)));
        try
        {
            daemon.OnScanFinished += (_, _) => hasSpoken.SetResult();
            // More than any pipe holds.
            var answers = await Task.Run(() => Enumerable.Range(0, 100).Select(_ => Send(daemon)).ToList()).WaitAsync(Patience);
            await hasSpoken.Task.WaitAsync(Patience);
            Assert.True(SpinWait.SpinUntil(() => complaints == 10_000, Patience));

            var watch = Stopwatch.StartNew();
            await daemon.DisposeAsync().AsTask().WaitAsync(Patience);
            Assert.True(watch.Elapsed > TimeSpan.FromSeconds(0.9));
            Assert.All(await Task.WhenAll(answers).WaitAsync(Patience), answer => Assert.False(answer.Success));
            Assert.False(daemon.ProcessIsRunning);
        }
        finally
        {
            BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        }
    }

    private static Task<DataLinkSendResult> Send(BTDesktopDaemon daemon)
        => daemon.Ask<DataLinkSendResult>(new SendBlockCommand { CommandName = Command.SENDBLOCK, Data = new byte[10_000] }, timeout: 600_000);
}
