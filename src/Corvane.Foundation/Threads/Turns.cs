namespace Corvane.Foundation;

/// <summary>Work that runs one after the other, in the order in which it was asked for.</summary>
public sealed class Turns
{
    private Task _last = Task.CompletedTask;

    public Task Take(Func<Task> work) => Take(async () =>
    {
        await work();
        return true;
    });

    public async Task<T> Take<T>(Func<Task<T>> work)
    {
        var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        await Interlocked.Exchange(ref _last, turn.Task);
        try
        {
            return await work();
        }
        finally
        {
            turn.SetResult();
        }
    }
}
