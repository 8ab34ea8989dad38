namespace Corvane.Foundation;

/// <summary>Brings what awaits on a main loop's thread back to that thread, where no window does so.</summary>
public sealed class MainLoopContext(IMainLoop loop) : SynchronizationContext
{
    public override void Post(SendOrPostCallback d, object? state) => loop.Post(() => d(state));

    public override SynchronizationContext CreateCopy() => this;
}
