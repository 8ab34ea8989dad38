namespace Corvane.LogBook.Store;

/// <summary>What is done for the file of a log book besides showing its dives.</summary>
public interface ILogBookCare
{
    /// <summary>
    /// Brings the file to the present version and tells what is wrong with it. One of an earlier version gets this before
    /// its dives are read, a current one when the diver sees them. Nobody else writes to the file meanwhile.
    /// </summary>
    /// <param name="brokenLogs">Those that did not decode when the dives were read.</param>
    Task<DataServicePatcher.PatchReport> LookAfterAsync(DataService store, IReadOnlyList<string> brokenLogs, CancellationToken cancellation);
}

/// <summary>Only brings the file to the present version, for log books that belong to no account.</summary>
internal sealed class UpdateOnly : ILogBookCare
{
    public Task<DataServicePatcher.PatchReport> LookAfterAsync(DataService store, IReadOnlyList<string> brokenLogs, CancellationToken cancellation) => store.UpdateDbToMinVersionAsync();
}
