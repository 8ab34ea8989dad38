using System.Runtime.CompilerServices;

namespace Corvane.Foundation;

/// <summary>Answers whether to keep waiting.</summary>
public delegate bool TriggerFunction();

/// <summary>
/// A wait on the main thread that ends when its time is up or its trigger turns false, whichever comes first:
/// <c>await new WaitForSecondsOrTrigger(3, () => connecting)</c>. Both are looked at about once per frame.
/// </summary>
/// <remarks>The time is counted in the device's whole seconds, so 1.5 s end when the clock has stepped twice.</remarks>
public sealed class WaitForSecondsOrTrigger(float seconds, TriggerFunction triggerFunction)
{
    private static readonly TimeSpan FrameTime = TimeSpan.FromMilliseconds(16);

    private readonly DateTime _startTime = Now;

    public bool keepWaiting
    {
        get
        {
            var hasTime = (Now - _startTime).TotalSeconds < seconds;
            return triggerFunction() && hasTime;
        }
    }

    private static DateTime Now => MachinePorts.Clock.GetUtcNow().UtcDateTime.RemoveMs();

    public TaskAwaiter GetAwaiter() => Wait().GetAwaiter();

    private async Task Wait()
    {
        while (keepWaiting) await MachinePorts.MainLoop.Delay(FrameTime);
    }
}
