using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Brings what both sides know together: of each dive the latest record.</summary>
internal static class GlobalSyncMetaListFactory
{
    /// <summary>In the order in which the dives first occur. On equal times the first list's record stays.</summary>
    /// <exception cref="ArgumentException">The first list has an id twice.</exception>
    public static OrderedDictionary<string, SyncV3Metadata> AssembleGlobalDictionary(
        IReadOnlyCollection<SyncV3Metadata>? metaDataList1, IReadOnlyCollection<SyncV3Metadata>? metaDataList2)
    {
        var latest = new OrderedDictionary<string, SyncV3Metadata>(metaDataList1?.Count ?? 0);
        foreach (var metadata in metaDataList1 ?? []) latest.Add(metadata.Id, metadata);
        foreach (var metadata in metaDataList2 ?? [])
        {
            if (!latest.TryGetValue(metadata.Id, out var known) || known.LastModifiedServerTime < metadata.LastModifiedServerTime)
                latest[metadata.Id] = metadata;
        }

        return latest;
    }

    public static IReadOnlyList<string> GetUniqueGlobalIds(params IEnumerable<IReadOnlyDictionary<string, SyncV3Metadata>> globalMetas)
        => [.. globalMetas.SelectMany(metas => metas.Keys).Distinct()];
}
