namespace Corvane.TestKit;

/// <summary>An answer that is ready and waits for a test.</summary>
public sealed class HeldAnswer
{
    private readonly TaskCompletionSource _ready = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly TaskCompletionSource _free = new(TaskCreationOptions.RunContinuationsAsynchronously);

    private Task? _limited;

    /// <summary>Ends when the function has done its work, and fails when nobody calls it.</summary>
    public Task Ready => _limited ??= _ready.Task.WaitAsync(Patience.Longest);

    public void LetGo() => _free.TrySetResult();

    internal Task Wait()
    {
        _ready.TrySetResult();
        return _free.Task;
    }
}
