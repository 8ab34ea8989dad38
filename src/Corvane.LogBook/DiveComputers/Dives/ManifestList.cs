using System.Collections.Specialized;
using System.Globalization;
using Corvane.Dives;
using static Corvane.LogBook.DiveComputers.DiveComputerDownloadHandler;
using static Corvane.LogBook.DiveComputers.DiveManifestDownloadUtil;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// The dives on a dive computer, as the diver chooses from them: first those that the log book hasn't, then the others.
/// One that arrives keeps its place until the diver folds a group, so that nothing moves under the pointer.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed class ManifestList(DCDeviceAgent agent)
{
    private const string UNKNOWN_LOGS_ID = "UnknownLogs";
    private const string KNOWN_LOGS_ID = "KnownLogs";

    /// <summary>A longer list needs a filter.</summary>
    private const int SHOW_FILTER_AFTER_COUNT = 20;

    private readonly Dictionary<string, ManifestEntry> _entries = [];
    private readonly HashSet<string> _openGroups = [UNKNOWN_LOGS_ID];
    private readonly HashSet<string> _chosen = [];
    private readonly HashSet<string> _finished = [];
    private HashSet<string> _listedAsNew = [];
    private float _fraction;

    public IReadOnlyList<ManifestEntry> Entries { get; private set; } = [];

    public bool HasFilter => Entries.Count > SHOW_FILTER_AFTER_COUNT;

    public int ChosenCount => _chosen.Count;

    /// <summary>Lists the overwritten dives, too.</summary>
    public bool ShowsBadDives
    {
        get;
        set
        {
            field = value;
            Reload();
        }
    }

    /// <summary>Everything may have changed: the list, the log book, what is being downloaded.</summary>
    public void Reload()
    {
        IReadOnlyList<ManifestRecord> records = AllowTestDiveInList ? agent.ManifestCache : FilterOutTestDives(agent.ManifestCache);
        FilterOutOverlappedDives(records, out var overlapped);
        var overwritten = overlapped.ToHashSet();
        var diveLogs = agent.CacheInterface.RetrieveDiveLogs();
        var downloaded = GetAlreadyDownloadedDivesFromList(records, diveLogs);
        var arrived = downloaded.Where(record => _listedAsNew.Contains(GetId(record))).ToHashSet();
        _finished.UnionWith(arrived.Select(GetId));
        _listedAsNew = [.. FilterOutDownloadedDivesFromList(records, diveLogs).Concat(arrived).Select(GetId)];
        Entries =
        [
            .. Group(UNKNOWN_LOGS_ID, "dc_bt/logs_not_downloaded", [.. records.Where(record => _listedAsNew.Contains(GetId(record)))], arrived, overwritten),
            .. Group(KNOWN_LOGS_ID, "dc_bt/logs_downloaded", [.. downloaded.Where(record => !arrived.Contains(record))], [], overwritten),
        ];
    }

    /// <summary>The diver clicked a line: that folds a group, or ticks a dive.</summary>
    public void Pick(ManifestEntry entry)
    {
        var set = entry.Row is ManifestGroupRow ? _openGroups : _chosen;
        if (!set.Remove(entry.Id)) set.Add(entry.Id);
        if (set == _openGroups) _listedAsNew.Clear();
        Reload();
    }

    /// <summary>
    /// Ticks all these dives but for those that are lost, have arrived or are on their way; when all are ticked, unticks them.
    /// </summary>
    public void PickAll(IEnumerable<ManifestEntry> entries)
    {
        var ids = entries.Where(entry => entry.Row is ManifestDiveRow { Progress: DiveProgress.None, IsOverwritten: false }).Select(entry => entry.Id).ToHashSet();
        if (ids.IsSubsetOf(_chosen)) _chosen.ExceptWith(ids);
        else _chosen.UnionWith(ids);
        Reload();
    }

    public void ClearChoice()
    {
        _chosen.Clear();
        Reload();
    }

    /// <summary>The ticked dives that don't wait to be fetched already, in the order of the list.</summary>
    public IReadOnlyList<ManifestRecord> GetChosenDives(bool isDiagnostic)
    {
        Func<string, bool> isWaiting = isDiagnostic ? agent.DownloadsManagement.IsInDiagnosticQueue : agent.DownloadsManagement.IsInDownloadQueue;
        return [.. agent.ManifestCache.Where(record => _chosen.Contains(GetId(record)) && !isWaiting(GetId(record)))];
    }

    /// <summary>Takes the ticked dives off the list, but for those that wait to be fetched. The dive computer keeps them.</summary>
    public Task DeleteChosenDives()
    {
        foreach (var id in _chosen.Where(id => !agent.DownloadsManagement.IsInEitherQueue(id)))
        {
            var index = agent.ManifestCache.FindIndex(record => GetId(record) == id);
            if (index >= 0) agent.ManifestCache.RemoveAt(index);
        }

        ClearChoice();
        return ManifestSaver.WriteManifestFile(agent);
    }

    /// <summary>Until the dive computer is connected the next time, which reads it anew.</summary>
    public Task Clear()
    {
        agent.ManifestCache.Clear();
        ClearChoice();
        return ManifestSaver.WriteManifestFile(agent);
    }

    /// <summary>Dives were put into the queue or have left it, in whatever way. <see cref="Reload"/> shows that.</summary>
    public void FollowQueue(NotifyCollectionChangedEventArgs e) => _finished.UnionWith(e.OldItems?.Cast<string>() ?? []);

    /// <param name="fraction">Of the dive that is being downloaded.</param>
    public void ShowProgress(float fraction)
    {
        _fraction = fraction;
        foreach (var entry in Entries)
        {
            if (entry.Row is ManifestDiveRow { Progress: DiveProgress.Downloading } row)
                entry.Row = row with { State = Describe(DiveProgress.Downloading, row.IsOverwritten) };
        }
    }

    /// <summary>
    /// What is left of the list: "#12" looks in the numbers, "&gt;45" and "&lt;10" compare the minutes, and anything else is
    /// looked for in all that a line says.
    /// </summary>
    public IReadOnlyList<ManifestEntry> Filter(string filter)
        => [.. Entries.Where(entry => filter.Length == 0 || entry.Row is not ManifestDiveRow row || FilterCheck(row, filter))];

    private static bool FilterCheck(ManifestDiveRow row, string filter)
    {
        var rest = filter[1..];
        var minutes = row.Record.DiveTimeInSeconds / 60;
        return filter[0] switch
        {
            '#' => row.Number.Contains(rest, StringComparison.Ordinal),
            '>' => minutes > rest.IntTryParseOrDefault(0),
            '<' => minutes < rest.IntTryParseOrDefault(0),
            _ => row.Description.IsFoundBy(filter),
        };
    }

    private IEnumerable<ManifestEntry> Group(
        string id, string term, IReadOnlyList<ManifestRecord> records, HashSet<ManifestRecord> arrived, HashSet<ManifestRecord> overwritten)
    {
        var isKnown = id == KNOWN_LOGS_ID;
        var count = records.Count(record => !arrived.Contains(record) && (ShowsBadDives || !overwritten.Contains(record)));
        var isOpen = _openGroups.Contains(id);
        yield return Entry(id, new ManifestGroupRow($"{LocalizeHelper.Get(term)} ({count})", isOpen));
        if (!isOpen) yield break;
        foreach (var record in records.Where(record => isKnown || ShowsBadDives || !overwritten.Contains(record)))
        {
            var (diveId, isOverwritten) = (GetId(record), overwritten.Contains(record));
            var progress = GetProgress(diveId, isKnown || arrived.Contains(record));
            yield return Entry(diveId, new ManifestDiveRow(record, Describe(progress, isOverwritten), progress, _chosen.Contains(diveId), isOverwritten));
        }
    }

    private ManifestEntry Entry(string id, ManifestRow row)
    {
        if (!_entries.TryGetValue(id, out var entry)) _entries[id] = entry = new ManifestEntry(id);
        entry.Row = row;
        return entry;
    }

    private DiveProgress GetProgress(string id, bool isDownloaded)
    {
        var downloads = agent.DownloadsManagement;
        var running = agent.DCCommandQ.CurrentCommand()?.SubjectId;
        var isDiagnostic = running == CommandEvent.DOWNLOAD_DIAG_LOG;
        if ((isDiagnostic || running == CommandEvent.DOWNLOAD_LOG) && downloads.GetFirst(isDiagnostic) == id) return DiveProgress.Downloading;
        // One that was cancelled or has failed has left the queue, too.
        return downloads.IsInEitherQueue(id) ? DiveProgress.Waiting : isDownloaded && _finished.Contains(id) ? DiveProgress.Arrived : DiveProgress.None;
    }

    /// <summary>After two thirds of the bytes the rest is quick.</summary>
    private string Describe(DiveProgress progress, bool isOverwritten) => progress switch
    {
        DiveProgress.Downloading when _fraction == 0 => LocalizeHelper.Get("sync/downloading"),
        DiveProgress.Downloading when (int)(_fraction * 150) is var percent and <= 100 => LocalizeHelper.Format("dc_bt/f_downloading_percent_0", percent),
        DiveProgress.Downloading => LocalizeHelper.Get("sync/almost_done"),
        DiveProgress.Waiting => LocalizeHelper.Get("common/pending"),
        DiveProgress.Arrived => LocalizeHelper.Get("dc_bt/logs_downloaded"),
        _ => isOverwritten ? LocalizeHelper.Get("dc_bt/dive_overwritten") : "",
    };
}
