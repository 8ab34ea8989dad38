using System.Threading.Channels;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Store;

/// <summary>
/// Brings the dives of many sources into a log book, whether these hold one dive each or thousands. One thread at a time
/// reads a source while all cores decode, and what they have decoded while others were being stored shares the next
/// transaction. So only some dives are in memory at a time.
/// </summary>
/// <param name="write">Does its work in one transaction, from the beginning again if another program was in the way.</param>
internal sealed class LogImporter<T>(DatabaseConnection connection, Func<Action, Task> write, T[] sources, Func<T, IEnumerable<DeliveredLog>> read)
{
    private const int MostInOneTransaction = 1_000;
    private const int MostStoredAtOnce = 50;

    /// <summary>Sources that have been begun and that nobody is reading from just now.</summary>
    private readonly Channel<LogSource> _readable = Channel.CreateUnbounded<LogSource>();

    private readonly Channel<DecodedLog> _decoded = Channel.CreateBounded<DecodedLog>(MostInOneTransaction);
    private readonly List<Outcome> _outcomes = [];
    private int _begun, _ended;

    public async Task<LogImport<T>> Run(Action<string[], IReadOnlyCollection<UddfSite>> announce, Action<int>? progress, CancellationToken cancellation)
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
                ArrivedDive[] dives = [.. stored.Select(log => log.Dive).OfType<ArrivedDive>()];
                announce([.. dives.Select(dive => dive.DiveId)], [.. dives.Select(dive => dive.Site).OfType<UddfSite>().DistinctBy(site => site.Id)]);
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
        return new(
            [.. outcomes.Select(outcome => outcome.DiveId).OfType<string>().Distinct()],
            [.. from outcome in outcomes where outcome.Error is not null select (sources[outcome.Source], outcome.Error)])
        {
            NewIds = [.. outcomes.Where(outcome => outcome.IsNew).Select(outcome => outcome.DiveId!)],
            CutLogs = [.. outcomes.Select(outcome => outcome.CutLog).OfType<string>()],
            StoreError = storeError,
            IsCancelled = cancellation.IsCancellationRequested && _ended < sources.Length,
        };
    }

    /// <summary>After a cancellation no other dive is read, but those that were are still stored.</summary>
    private async Task DecodeOnAllCores(CancellationToken cancellation, CancellationToken giveUp)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, giveUp);
        var cores = Environment.ProcessorCount;
        for (var i = 0; i < cores; i++) BeginSource();
        if (sources.Length == 0) _readable.Writer.Complete();
        try
        {
            await Task.WhenAll(Enumerable.Range(0, cores).Select(_ => Task.Run(() => Decode(end.Token, giveUp), CancellationToken.None)));
        }
        catch (OperationCanceledException)
        {
            // What has been decoded is all there is.
        }

        while (_readable.Reader.TryRead(out var source)) source.Dispose();
        _decoded.Writer.Complete();
    }

    private async Task Decode(CancellationToken end, CancellationToken giveUp)
    {
        while (await _readable.Reader.WaitToReadAsync(end))
        {
            if (!_readable.Reader.TryRead(out var source)) continue;
            if (await ReadNext(source, giveUp) is not { } log) continue;
            var place = source.LogsRead;
            _readable.Writer.TryWrite(source);
            await _decoded.Writer.WriteAsync(DecodedLog.Of(source.Index, place, log), giveUp);
        }
    }

    /// <summary>At the end of a source the next one is begun.</summary>
    private async Task<DeliveredLog?> ReadNext(LogSource source, CancellationToken giveUp)
    {
        Exception? error = null;
        try
        {
            if (source.ReadNext() is { } log) return log;
        }
        catch (Exception ex)
        {
            error = ex;
        }

        source.Dispose();
        BeginSource();
        if (Interlocked.Increment(ref _ended) == sources.Length) _readable.Writer.Complete();
        if (error is not null) await _decoded.Writer.WriteAsync(new(source.Index, source.LogsRead + 1, null, error), giveUp);
        return null;
    }

    private void BeginSource()
    {
        var index = Interlocked.Increment(ref _begun) - 1;
        if (index < sources.Length) _readable.Writer.TryWrite(new(index, () => read(sources[index])));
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

        void Store(List<DecodedLog> some) => ArrivedDive.Store(connection, some.Select(log => log.Dive).OfType<ArrivedDive>());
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
