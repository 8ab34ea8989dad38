namespace Corvane.Foundation;

/// <summary>The thread that owns the screens, and its rhythm. The window pumps it; a test pumps it by hand.</summary>
public interface IMainLoop
{
    bool IsMainThread { get; }

    /// <summary>Runs <paramref name="action"/> on the main thread soon, in the order of the calls; never at once.</summary>
    void Post(Action action);

    /// <summary>Ends when the next frame begins; what awaits it on the main thread goes on there.</summary>
    Task NextFrame();

    /// <summary>Ends when the current frame has been laid out and drawn.</summary>
    Task EndOfFrame();

    Task Delay(TimeSpan time, CancellationToken cancellation = default);
}
