namespace Corvane.Foundation;

/// <summary>Brings code that awaits on a main loop's thread back to that thread, where there is no window to do so.</summary>
public sealed class MainLoopContext(IMainLoop loop) : SynchronizationContext
{
    public override void Post(SendOrPostCallback d, object? state) => loop.Post(() => d(state));

    public override SynchronizationContext CreateCopy() => this;
}
