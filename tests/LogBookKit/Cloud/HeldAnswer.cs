namespace Corvane.TestKit;

/// <summary>An answer that is ready and waits for a test.</summary>
public sealed class HeldAnswer
{
    private readonly TaskCompletionSource _ready = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly TaskCompletionSource _free = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <summary>Ends when the function has done its work.</summary>
    public Task Ready => _ready.Task;

    public void LetGo() => _free.TrySetResult();

    internal Task Wait()
    {
        _ready.TrySetResult();
        return _free.Task;
    }
}
