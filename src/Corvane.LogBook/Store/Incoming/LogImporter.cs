using System.Threading.Channels;

namespace Corvane.LogBook.Store;

/// <summary>
/// Brings the dives of many sources into a log book. All cores decode, and what they have decoded while others were
/// being stored shares the next transaction.
/// </summary>
/// <param name="write">Does its work in one transaction, from the beginning again if another program was in the way.</param>
internal sealed class LogImporter<T>(DatabaseConnection connection, Func<Action, Task> write, T[] sources, Func<T, IEnumerable<DeliveredLog>> read)
{
    private const int MostInOneTransaction = 1_000;
    private const int MostStoredAtOnce = 50;

    private readonly Channel<DecodedSource> _decoded = Channel.CreateBounded<DecodedSource>(MostInOneTransaction);
    private readonly (string[] Ids, List<Exception> Errors)?[] _outcomes = new (string[], List<Exception>)?[sources.Length];

    public async Task<LogImport<T>> Run(Action<string[]> announce, Action<int, int>? progress, CancellationToken cancellation)
    {
        using var giveUp = new CancellationTokenSource();
        var decoding = Decode(cancellation, giveUp.Token);
        Exception? failure = null;
        try
        {
            for (var done = 0; await _decoded.Reader.WaitToReadAsync(CancellationToken.None);)
            {
                var stored = await StoreDecoded();
                foreach (var source in stored) _outcomes[source.Index] = ([.. source.Dives.Select(dive => dive.DiveId)], source.Errors);
                announce([.. stored.SelectMany(source => _outcomes[source.Index]!.Value.Ids)]);
                progress.Raise(done += stored.Count, sources.Length);
            }
        }
        catch (Exception ex)
        {
            // The disk is full, or another program holds the file: the rest would fare no better.
            failure = ex;
            await giveUp.CancelAsync();
        }

        await decoding;
        var failures =
            from source in sources.Zip(_outcomes)
            from error in source.Second?.Errors ?? (failure is null ? [] : [failure])
            select (source.First, error);
        return new([.. _outcomes.SelectMany(outcome => outcome?.Ids ?? []).Distinct()], [.. failures]);
    }

    /// <summary>After a cancellation no other source is begun, but those that were are still stored.</summary>
    private async Task Decode(CancellationToken cancellation, CancellationToken giveUp)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, giveUp);
        await Parallel.ForAsync(0, sources.Length, end.Token, (i, _) => _decoded.Writer.WriteAsync(new(i, () => read(sources[i])), giveUp))
            .ContinueWith(_ => _decoded.Writer.Complete(), TaskScheduler.Default);
    }

    private async Task<List<DecodedSource>> StoreDecoded()
    {
        var taken = new List<DecodedSource>();
        await write(() =>
        {
            Store(taken);
            while (taken.Count < MostInOneTransaction && TakeDecoded() is { Count: > 0 } next)
            {
                taken.AddRange(next);
                Store(next);
            }
        });
        return taken;

        void Store(List<DecodedSource> some) => ArrivedDive.Store(connection, some.SelectMany(source => source.Dives));
    }

    private List<DecodedSource> TakeDecoded()
    {
        var taken = new List<DecodedSource>();
        while (taken.Count < MostStoredAtOnce && _decoded.Reader.TryRead(out var source)) taken.Add(source);
        return taken;
    }
}
