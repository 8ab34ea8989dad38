/*
 * Keeps dives in two separate queues, ordinary and diagnostic, in the order they were added. The
 * same start may stand in both, and adding or removing it in one leaves the other alone. Observers
 * are attached to both queues and run within the call that changes one.
 */
using System.Collections.ObjectModel;
using System.Collections.Specialized;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Which dives wait to be fetched. A dive is named by its start in Unix seconds, as decimal text.</summary>
public sealed class AgentDownloadManagementCollection
{
    private readonly ObservableCollection<string> _divesInDownloadQueue = [];
    private readonly ObservableCollection<string> _divesInDownloadDiagQueue = [];

    public bool IsInDownloadQueue(string startTime) => _divesInDownloadQueue.Contains(startTime);

    public bool IsInDiagnosticQueue(string startTime) => _divesInDownloadDiagQueue.Contains(startTime);

    public bool IsInEitherQueue(string startTime) => IsInDownloadQueue(startTime) || IsInDiagnosticQueue(startTime);

    /// <summary>
    /// Doesn't look for duplicates: a start added twice is still queued after one Remove, which
    /// takes out only the first match.
    /// </summary>
    public void Add(string startTime, bool isDiagnostic) => QueueOf(isDiagnostic).Add(startTime);

    public void Remove(string startTime, bool isDiagnostic) => QueueOf(isDiagnostic).Remove(startTime);

    /// <summary>
    /// Observers get one Reset per queue, without the removed starts; at the first, the ordinary
    /// queue is still filled.
    /// </summary>
    public void Clear()
    {
        _divesInDownloadDiagQueue.Clear();
        _divesInDownloadQueue.Clear();
    }

    /// <summary>
    /// Leaves the entry in place, so the same start comes back until it is removed; null when the
    /// queue is empty.
    /// </summary>
    public string? GetFirst(bool isDiagnostic) => QueueOf(isDiagnostic).FirstOrDefault();

    /// <summary>The handler hears of changes in both queues.</summary>
    public void AddDiveLogListObserver(NotifyCollectionChangedEventHandler handler)
    {
        _divesInDownloadQueue.CollectionChanged += handler;
        _divesInDownloadDiagQueue.CollectionChanged += handler;
    }

    public void RemoveDiveLogListObserver(NotifyCollectionChangedEventHandler handler)
    {
        _divesInDownloadDiagQueue.CollectionChanged -= handler;
        _divesInDownloadQueue.CollectionChanged -= handler;
    }

    private ObservableCollection<string> QueueOf(bool isDiagnostic) => isDiagnostic ? _divesInDownloadDiagQueue : _divesInDownloadQueue;
}
