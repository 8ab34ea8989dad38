using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Store;

// Storing dives.
public sealed partial class DataService
{
    /// <summary>
    /// Keeps the dive sites that came in with dives, once these are stored: gets the path of the log book, and the sites. Whoever
    /// knows dive sites sets it.
    /// </summary>
    internal Func<string, IReadOnlyCollection<UddfSite>, Task>? KeepDiveSites { get; set; }

    /// <summary>
    /// Stores a dive and answers its id. A dive that is there already keeps the diver's details, and its log too when
    /// that is worth more. When the bytes do not decode nothing changes.
    /// </summary>
    public async Task<string> UpsertLogDataAsync(DeliveredLog log)
    {
        var import = await UpsertLogDataAsync([log], log => [log]);
        import.ThrowFirstError();
        return import.Ids[0];
    }

    /// <summary>
    /// Does the same with the logs of many sources, such as files. Many dives share a transaction, and a bad one is left out
    /// of it. It never fails, and after a cancellation it answers what was stored by then.
    /// </summary>
    /// <param name="read">Gets the logs out of a source, on any thread.</param>
    /// <param name="progress">Hears on any thread how many dives are done.</param>
    public Task<LogImport<T>> UpsertLogDataAsync<T>(
        IReadOnlyCollection<T> sources, Func<T, IEnumerable<DeliveredLog>> read, Action<int>? progress = null, CancellationToken cancellation = default)
    {
        var connection = Connection;
        var importer = new LogImporter<T>(connection, work => Write(connection, _ => work()), [.. sources], read);
        return Task.Run(() => importer.Run(sites => KeepDiveSites?.Invoke(connection.DatabasePath, sites) ?? Task.CompletedTask, progress, cancellation));
    }
}
