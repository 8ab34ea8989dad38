/*
 * Writes chunks to the dive computer and raises the priority of the connection while it does. A
 * write restarts the _silence timer and asks for HIGH_POWERED; when the timer runs out, it asks
 * for BALANCED. A refused write and one that takes longer than five seconds come back as results
 * with different codes.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The channel to a Low Energy dive computer of the first generation. Its connection is a fast one for as long as somebody writes.</summary>
internal sealed class Dccp1Channel : GattChannel
{
    private const int WriteRefused = 900;
    private const int WriteTimedOut = 999;

    private static readonly TimeSpan TimeToWrite = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan Silence = TimeSpan.FromSeconds(2);

    private readonly TimeLimits _limits;
    private readonly ITimer _silence;
    /// <summary>
    /// The last one asked for. Ask compares with it, so a run of writes makes one request, not one
    /// for each chunk.
    /// </summary>
    private LEPriority _priority;

    public Dccp1Channel(IGattLink link, DiveComputerService speaking, DiveComputerService taking, TimeLimits limits)
        : base(link, speaking, taking)
    {
        _limits = limits;
        _silence = MachinePorts.Clock.CreateTimer(_ => Ask(LEPriority.BALANCED), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        DeviceDisconnected += (_, _) => _silence.Dispose();
    }

    protected override int DesiredMtu => 80;

    public override async Task<DataLinkSendResult> WriteAsync(byte[] chunk)
    {
        // Starts the two seconds anew: after writes at 0 s and 1.5 s the priority falls at 3.5 s,
        // not at 2 s.
        _silence.Change(Silence, Timeout.InfiniteTimeSpan);
        Ask(LEPriority.HIGH_POWERED);
        try
        {
            // Status 0 is success. The time limit gives up the waiting; Write itself isn't given
            // the token.
            return await _limits.Keep(Link.Address, TimeToWrite, time => Write(chunk).WaitAsync(time)).ConfigureAwait(false) is not 0 and var status
                ? Fail(WriteRefused, $"BTLE_FAILED_WRITECHARACTERISTIC: {status}")
                : new() { Success = true };
        }
        catch (TimeoutException)
        {
            return Fail(WriteTimedOut, "Send Async timed out");
        }
    }

    protected override bool IsEnough(int mtu) => mtu == DesiredMtu;

    private void Ask(LEPriority priority)
    {
        if (_priority == priority) return;
        _priority = priority;
        _ = Link.RequestPriority(priority);
    }
}
