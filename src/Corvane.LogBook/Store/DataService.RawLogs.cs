using System.Runtime.ExceptionServices;

namespace Corvane.LogBook.Store;

// Dives into the file.
public sealed partial class DataService
{
    /// <summary>Enough to share the cost of a transaction, few enough for others to get their turn at the file soon.</summary>
    private const int SourcesInOneTransaction = 100;

    /// <summary>
    /// Hears on the main thread of every dive that has come in from a dive computer or a file, once it is stored. What
    /// sync brings is not among them.
    /// </summary>
    public static event Action<string>? OnUpsertDiveDetailsSiteUpdate;

    /// <summary>
    /// Stores a dive and answers its id. A dive that is there already keeps the diver's details, and its log too when
    /// that is worth more. When the bytes do not decode nothing changes.
    /// </summary>
    public async Task<string> UpsertLogDataAsync(DeliveredLog log)
    {
        var import = await UpsertLogDataAsync([log], log => [log]);
        if (import.Failures is [var failure]) ExceptionDispatchInfo.Throw(failure.Error);
        return import.Ids[0];
    }

    /// <summary>
    /// Does the same with the logs of many sources, such as files. A hundred share a transaction, and a bad one is left
    /// out of it. It never fails, and after a cancellation it answers what was stored by then.
    /// </summary>
    /// <param name="read">Gets the logs out of a source, on any thread.</param>
    /// <param name="progress">Hears on any thread how many sources of how many are done.</param>
    public Task<LogImport<T>> UpsertLogDataAsync<T>(
        IReadOnlyCollection<T> sources, Func<T, IEnumerable<DeliveredLog>> read, Action<int, int>? progress = null, CancellationToken cancellation = default)
    {
        var connection = Connection;
        return Task.Run(async () =>
        {
            var (ids, failures, done) = (new List<string>(), new List<(T, Exception)>(), 0);
            var storing = Task.CompletedTask;
            try
            {
                foreach (var batch in sources.Chunk(SourcesInOneTransaction).TakeWhile(_ => !cancellation.IsCancellationRequested))
                {
                    var arrivals = new Arrivals[batch.Length];
                    Parallel.For(0, batch.Length, i => arrivals[i] = Decode(() => read(batch[i])));
                    // While these are stored the next ones are decoded.
                    await storing;
                    storing = Store(batch, arrivals);
                }

                await storing;
            }
            catch (Exception ex)
            {
                // The disk is full, or another program holds the file: the rest would fare no better.
                failures.AddRange(sources.Skip(done).Select(source => (source, ex)));
            }

            return new LogImport<T>([.. ids.Distinct()], failures);

            async Task Store(T[] batch, Arrivals[] arrivals)
            {
                var dives = arrivals.SelectMany(source => source.Dives).ToList();
                await Write(connection, _ => ArrivedDive.Store(connection, dives));
                var stored = dives.ConvertAll(dive => dive.DiveId);
                ids.AddRange(stored);
                failures.AddRange(batch.Zip(arrivals).SelectMany(source => source.Second.Errors.Select(error => (source.First, error))));
                done += batch.Length;
                EventProcessor.instance.QueueEvent(() => stored.ForEach(id => OnUpsertDiveDetailsSiteUpdate.Raise(id)));
                progress.Raise(done, sources.Count);
            }
        });
    }

    /// <summary>Brings what is stored about dives to the present versions, after their logs have been written as they came.</summary>
    /// <param name="timeStamp">Unix seconds for logs that change; 0 leaves them their own.</param>
    public async Task BatchAndUpdateDiveLogsToMinVersionAsync(IReadOnlyCollection<string> diveIds, uint timeStamp = 0, CancellationToken cancellation = default)
    {
        var connection = Connection;
        await WriteChanges(connection, await Decode(connection, diveIds, timeStamp, progress: null, cancellation));
        cancellation.ThrowIfCancellationRequested();
    }

    private static Arrivals Decode(Func<IEnumerable<DeliveredLog>> read)
    {
        var (dives, errors) = (new List<ArrivedDive>(), new List<Exception>());
        try
        {
            foreach (var log in read())
            {
                try
                {
                    dives.Add(new(log));
                }
                catch (Exception ex)
                {
                    errors.Add(ex);
                }
            }
        }
        catch (Exception ex)
        {
            errors.Add(ex);
        }

        return new(dives, errors);
    }

    /// <summary>What a source held.</summary>
    private sealed record Arrivals(List<ArrivedDive> Dives, List<Exception> Errors);
}
