namespace Corvane.LogBook.Store;

/// <summary>Gathers items that come in bursts, and tells when no more have come for a moment. Lives on the main thread.</summary>
public sealed class BatchDelayProcessor<T>
{
    private const int QuietMilliseconds = 100;

    private readonly Func<Task> _whenQuiet;
    private readonly PendingTaskTimer _timer;
    private readonly HashSet<T> _items = [];

    /// <param name="whenQuiet">Calls <see cref="Process"/>. When it fails, the items wait for the next one to come.</param>
    public BatchDelayProcessor(Func<Task> whenQuiet)
    {
        _whenQuiet = whenQuiet;
        _timer = new PendingTaskTimer(QuietMilliseconds, EndBurst);
    }

    public bool IsEmpty => _items.Count == 0;

    public bool Contains(T item) => _items.Contains(item);

    public void ToProcess(T item)
    {
        _items.Add(item);
        _timer.Start();
    }

    /// <summary>Hands over all items that wait. They go on waiting when that fails.</summary>
    public async Task Process(Func<IReadOnlyCollection<T>, Task> process)
    {
        if (IsEmpty) return;
        T[] items = [.. _items];
        _items.Clear();
        try
        {
            await process(items);
        }
        catch
        {
            _items.UnionWith(items);
            throw;
        }
    }

    private async void EndBurst(PendingTaskTimer.TimerResult result, Exception? failure)
    {
        if (result != PendingTaskTimer.TimerResult.Complete) return;
        try
        {
            await _whenQuiet();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Exception when processing {typeof(T).Name}: {ex.Message}{ex.StackTrace}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
