using System.Runtime.CompilerServices;

namespace Corvane.Foundation;

public static class WorkAhead
{
    /// <summary>
    /// Does the work for each item and returns the results in order. While the caller is busy with one, the other cores work on the
    /// next ones. A caller that stops early waits for those that are under way.
    /// </summary>
    /// <param name="ahead">How many results are made before the caller asks for them.</param>
    public static async IAsyncEnumerable<TResult> SelectAhead<T, TResult>(
        this IEnumerable<T> items, int ahead, Func<T, TResult> work, [EnumeratorCancellation] CancellationToken cancellation = default)
    {
        // One core stays free for the caller, who would wait behind all that is ahead.
        var cores = new ConcurrentExclusiveSchedulerPair(TaskScheduler.Default, Math.Max(1, Environment.ProcessorCount - 1)).ConcurrentScheduler;
        var underWay = new Queue<Task<TResult>>();
        try
        {
            foreach (var item in items)
            {
                underWay.Enqueue(Task.Factory.StartNew(() => work(item), cancellation, TaskCreationOptions.HideScheduler, cores));
                if (underWay.Count > ahead) yield return await underWay.Dequeue();
            }

            while (underWay.Count > 0) yield return await underWay.Dequeue();
        }
        finally
        {
            Task all = Task.WhenAll(underWay);
            await all.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }
}
