using System.Runtime.ExceptionServices;

namespace Corvane.LogBook.Store;

/// <summary>What became of logs that were stored together. A log without an error here was stored, or not read.</summary>
/// <param name="Ids">The dives stored, in the order of their sources.</param>
/// <param name="Failures">What is wrong with sources, or with single dives in them.</param>
public sealed record LogImport<TSource>(IReadOnlyList<string> Ids, IReadOnlyList<(TSource Source, Exception Error)> Failures)
{
    /// <summary>Stored dives that were not in the log book before.</summary>
    public IReadOnlyList<string> NewIds { get; init; } = [];

    /// <summary>Copies that were in the log book, each with the dive that has taken its place.</summary>
    public IReadOnlyDictionary<string, string> Replaced { get; init; } = InvalidateEvent.NoneReplaced;

    /// <summary>The file names of logs that stop before their last records.</summary>
    public IReadOnlyList<string> CutLogs { get; init; } = [];

    /// <summary>The diver stopped it before all had been read.</summary>
    public bool IsCancelled { get; init; }

    /// <summary>Why the rest was given up, if it was: the disk is full, or another program holds the log book.</summary>
    public Exception? StoreError { get; init; }

    /// <summary>For callers that need every log stored, or else an exception.</summary>
    internal void ThrowFirstError()
    {
        if ((StoreError ?? (Failures is [var failure, ..] ? failure.Error : null)) is { } error) ExceptionDispatchInfo.Throw(error);
    }
}
