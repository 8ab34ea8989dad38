namespace Corvane.Foundation;

/// <summary>Waits for a flag that another thread or a callback sets. The condition is read on threads of the pool.</summary>
public static class TaskEx
{
    /// <summary>Ends when the condition is false, or fails; after <paramref name="timeout"/> the wait fails with a <see cref="TimeoutException"/>.</summary>
    /// <param name="frequency">Milliseconds between two looks.</param>
    /// <param name="timeout">Milliseconds; -1 waits for ever.</param>
    public static async Task WaitWhile(Func<bool> condition, int frequency = 25, int timeout = Timeout.Infinite)
    {
        using var time = new CancellationTokenSource(timeout);
        try
        {
            await Task.Run(async () =>
            {
                while (condition()) await Task.Delay(frequency, time.Token);
            });
        }
        catch (OperationCanceledException) when (time.IsCancellationRequested)
        {
            throw new TimeoutException();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"A condition to wait for failed: {ex}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <inheritdoc cref="WaitWhile"/>
    /// <summary>Ends when the condition is true, or fails; after <paramref name="timeout"/> the wait fails with a <see cref="TimeoutException"/>.</summary>
    public static Task WaitUntil(Func<bool> condition, int frequency = 25, int timeout = Timeout.Infinite)
        => WaitWhile(() => !condition(), frequency, timeout);
}
