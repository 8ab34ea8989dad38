using System.Diagnostics.CodeAnalysis;

namespace Corvane.LogBook.Store;

/// <summary>Gathers items that come in bursts, and tells when no more have come for a moment. Lives on the main thread.</summary>
internal sealed class BatchDelayProcessor<T>
{
    private const int QuietMilliseconds = 100;
    private const int FirstPause = 1_000;
    private const int LongestPause = 4_000;

    private readonly Func<Task> _whenQuiet;
    private readonly PendingTaskTimer _timer;
    private readonly HashSet<T> _items;

    /// <summary>Milliseconds until the next attempt; 0 after a success.</summary>
    private int _pause;

    /// <param name="whenQuiet">Calls <see cref="Process"/>. After a failure it is called again, with growing pauses.</param>
    /// <param name="sameItem">Of equal items the newer counts.</param>
    public BatchDelayProcessor(Func<Task> whenQuiet, IEqualityComparer<T>? sameItem = null)
    {
        _whenQuiet = whenQuiet;
        _timer = new PendingTaskTimer(QuietMilliseconds, EndBurst);
        _items = new(sameItem);
    }

    public bool IsEmpty => _items.Count == 0;

    public IReadOnlyCollection<T> Waiting => _items;

    /// <summary>The item equal to this one that waits, if any.</summary>
    public bool TryGetWaiting(T item, [MaybeNullWhen(false)] out T waiting) => _items.TryGetValue(item, out waiting);

    public void ToProcess(T item)
    {
        _items.Remove(item);
        _items.Add(item);
        _timer.Start(QuietMilliseconds);
    }

    /// <summary>Hands over all items that wait, for good.</summary>
    public IReadOnlyList<T> TakeAll()
    {
        T[] items = [.. _items];
        _items.Clear();
        return items;
    }

    public void Remove(Predicate<T> match) => _items.RemoveWhere(match);

    /// <summary>Hands over all items that wait. They go on waiting when that fails, unless newer ones have come.</summary>
    public async Task Process(Func<IReadOnlyList<T>, Task> process)
    {
        if (IsEmpty) return;
        T[] items = [.. _items];
        _items.Clear();
        try
        {
            await process(items);
            _pause = 0;
        }
        catch
        {
            _items.UnionWith(items);
            _pause = Math.Clamp(_pause * 2, FirstPause, LongestPause);
            _timer.Start(_pause);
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
