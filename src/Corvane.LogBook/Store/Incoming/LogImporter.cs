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

    /// <summary>One for each source that is done.</summary>
    private readonly LogImport<T>?[] _outcomes = new LogImport<T>?[sources.Length];

    public async Task<LogImport<T>> Run(Action<string[]> announce, Action<int, int>? progress, CancellationToken cancellation)
    {
        using var giveUp = new CancellationTokenSource();
        var decoding = Decode(cancellation, giveUp.Token);
        Exception? storeError = null;
        try
        {
            for (var done = 0; await _decoded.Reader.WaitToReadAsync(CancellationToken.None);)
            {
                var stored = await StoreDecoded();
                foreach (var source in stored) _outcomes[source.Index] = OutcomeOf(source);
                announce([.. stored.SelectMany(source => _outcomes[source.Index]!.Ids)]);
                progress.Raise(done += stored.Count, sources.Length);
            }
        }
        catch (Exception ex)
        {
            // The disk is full, or another program holds the file: the rest would fail too.
            storeError = ex;
            await giveUp.CancelAsync();
        }

        await decoding;
        LogImport<T>[] outcomes = [.. _outcomes.OfType<LogImport<T>>()];
        return new([.. outcomes.SelectMany(outcome => outcome.Ids).Distinct()], [.. outcomes.SelectMany(outcome => outcome.Failures)])
        {
            NewIds = [.. outcomes.SelectMany(outcome => outcome.NewIds)],
            CutLogs = [.. outcomes.SelectMany(outcome => outcome.CutLogs)],
            StoreError = storeError,
        };
    }

    private LogImport<T> OutcomeOf(DecodedSource source)
        => new([.. source.Dives.Select(dive => dive.DiveId)], [.. source.Errors.Select(error => (sources[source.Index], error))])
        {
            NewIds = [.. source.Dives.Where(dive => dive.IsNew).Select(dive => dive.DiveId)],
            CutLogs = [.. source.Dives.Where(dive => dive.IsCut).Select(dive => dive.FileName)],
        };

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
