using System.Threading.Channels;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Store;

/// <summary>
/// Brings the dives of many sources into a log book, whether these hold one dive each or thousands. One thread reads a
/// source while all cores decode, and what they have decoded while others were being stored shares the next transaction.
/// So only some dives are in memory at a time.
/// </summary>
/// <param name="write">Does its work in one transaction, from the beginning again if another program was in the way.</param>
internal sealed class LogImporter<T>(DatabaseConnection connection, Func<Action, Task> write, T[] sources, Func<T, IEnumerable<DeliveredLog>> read)
{
    private const int MostInOneTransaction = 1_000;
    private const int MostStoredAtOnce = 50;

    private static readonly int Cores = Environment.ProcessorCount;

    /// <summary>Read and not yet decoded. Few, for after a cancellation these are still stored.</summary>
    private readonly Channel<(int Source, int Place, DeliveredLog Log)> _delivered = Channel.CreateBounded<(int, int, DeliveredLog)>(2 * Cores);

    private readonly Channel<DecodedLog> _decoded = Channel.CreateBounded<DecodedLog>(MostInOneTransaction);
    private readonly List<Outcome> _outcomes = [];
    private readonly Dictionary<string, string> _replaced = [];
    private KnownDives? _known;
    private int _read;

    /// <param name="keepSites">Gets the dive sites that came in with the dives just stored.</param>
    public async Task<LogImport<T>> Run(Func<IReadOnlyCollection<UddfSite>, Task> keepSites, Action<int>? progress, CancellationToken cancellation)
    {
        using var giveUp = new CancellationTokenSource();
        var decoding = DecodeOnAllCores(cancellation, giveUp.Token);
        Exception? storeError = null;
        try
        {
            while (await _decoded.Reader.WaitToReadAsync(CancellationToken.None))
            {
                var stored = await StoreDecoded();
                _outcomes.AddRange(stored.Select(Outcome.Of));
                UddfSite[] sites = [.. stored.Select(log => log.Dive?.Site).OfType<UddfSite>().DistinctBy(site => site.Id)];
                // Where a dive was is known when the dive is announced.
                if (sites.Length > 0) await keepSites(sites);
                progress?.Invoke(_outcomes.Count);
            }
        }
        catch (Exception ex)
        {
            // The disk is full, or another program holds the file: the rest would fail too.
            storeError = ex;
            await giveUp.CancelAsync();
        }

        await decoding;
        Outcome[] outcomes = [.. _outcomes.OrderBy(outcome => outcome.Source).ThenBy(outcome => outcome.Place)];
        string[] newIds = [.. outcomes.Where(outcome => outcome.IsNew).Select(outcome => outcome.DiveId!)];
        // What was here as a copy is new only if the copy came with it.
        var known = _replaced.Keys.Except(newIds).Select(copy => _replaced[copy]);
        return new(
            [.. outcomes.Select(outcome => outcome.DiveId).OfType<string>().Select(id => _replaced.GetValueOrDefault(id, id)).Distinct()],
            [.. from outcome in outcomes where outcome.Error is not null select (sources[outcome.Source], outcome.Error)])
        {
            NewIds = [.. newIds.Except(_replaced.Keys).Except(known)],
            Replaced = _replaced,
            CutLogs = [.. outcomes.Select(outcome => outcome.CutLog).OfType<string>()],
            StoreError = storeError,
            IsCancelled = cancellation.IsCancellationRequested && _read < sources.Length,
        };
    }

    private async Task DecodeOnAllCores(CancellationToken cancellation, CancellationToken giveUp)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, giveUp);
        var decoding = Enumerable.Range(0, Cores).Select(_ => Task.Run(() => Decode(giveUp), CancellationToken.None)).ToArray();
        await Parallel.ForAsync(0, sources.Length, end.Token, (i, _) => Read(i, end.Token, giveUp))
            .ContinueWith(_ => _delivered.Writer.Complete(), TaskScheduler.Default);
        await Task.WhenAll(decoding).ContinueWith(_ => _decoded.Writer.Complete(), TaskScheduler.Default);
    }

    /// <summary>After a cancellation no other dive is read.</summary>
    private async ValueTask Read(int source, CancellationToken end, CancellationToken giveUp)
    {
        var place = 0;
        try
        {
            foreach (var log in read(sources[source]))
            {
                if (place > 0 && end.IsCancellationRequested) return;
                await _delivered.Writer.WriteAsync((source, ++place, log), giveUp);
            }
        }
        catch (Exception ex) when (!giveUp.IsCancellationRequested)
        {
            await _decoded.Writer.WriteAsync(new(source, place + 1, null, ex), giveUp);
        }

        Interlocked.Increment(ref _read);
    }

    private async Task Decode(CancellationToken giveUp)
    {
        await foreach (var (source, place, log) in _delivered.Reader.ReadAllAsync(giveUp))
            await _decoded.Writer.WriteAsync(DecodedLog.Of(source, place, log), giveUp);
    }

    private async Task<List<DecodedLog>> StoreDecoded()
    {
        var taken = new List<DecodedLog>();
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

        void Store(List<DecodedLog> some)
        {
            foreach (var (copy, original) in ArrivedDive.Store(connection, _known ??= new(connection), [.. some.Select(log => log.Dive).OfType<ArrivedDive>()]))
            {
                foreach (var former in _replaced.Where(pair => pair.Value == copy).ToList()) _replaced[former.Key] = original;
                _replaced[copy] = original;
            }
        }
    }

    private List<DecodedLog> TakeDecoded()
    {
        var taken = new List<DecodedLog>();
        while (taken.Count < MostStoredAtOnce && _decoded.Reader.TryRead(out var log)) taken.Add(log);
        return taken;
    }

    /// <summary>What is remembered of a log when it is done.</summary>
    private sealed record Outcome(int Source, int Place, string? DiveId, bool IsNew, string? CutLog, Exception? Error)
    {
        public static Outcome Of(DecodedLog log)
            => new(log.Source, log.Place, log.Dive?.DiveId, log.Dive?.IsNew == true, log.Dive?.IsCut == true ? log.Dive.FileName : null, log.Error);
    }
}
