using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Brings two lists of changes together: of each id the latest stands.</summary>
internal static class SyncRuleExecutor
{
    /// <exception cref="ArgumentException">The first list has an id twice.</exception>
    public static SyncRulesExecutionResult ExecuteSyncRules(IReadOnlyList<SyncV3Metadata>? metaDataList1, IReadOnlyList<SyncV3Metadata>? metaDataList2)
    {
        var (first, second) = (metaDataList1 ?? [], metaDataList2 ?? []);
        var latest = GlobalSyncMetaListFactory.AssembleGlobalDictionary(first, second);
        return new([.. latest.Values.Except(first)], [.. latest.Values.Except(second)]);
    }

    /// <summary>What each list lacks.</summary>
    internal sealed record SyncRulesExecutionResult(List<SyncV3Metadata> ChangesToBeMadeToList1, List<SyncV3Metadata> ChangesToBeMadeToList2);
}
