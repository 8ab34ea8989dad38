using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Browsing;

/// <summary>
/// Dives that the diver waits for: an import, a download, the first sync. When these end, whoever began them disposes of this,
/// and the newest dive that has come is selected. But whoever has chosen a dive meanwhile stays there, and so does whoever is
/// typing: a half-typed note would go on in another dive.
/// </summary>
/// <remarks>Not for dives that come by themselves: these leave the selection alone. Lives on the main thread.</remarks>
public sealed class AwaitedDives(SelectionState selectionState, ILocalCache localCache) : IDisposable
{
    private readonly IReadOnlyList<DiveLog> _known = localCache.GetDiveLogList();
    private readonly int _choices = selectionState.Choices;

    public void Dispose()
    {
        if (selectionState.Choices != _choices || selectionState.IsTyping()) return;
        var known = _known.Select(DiveLogSerialNumberUtil.GetDiveID).ToHashSet();
        selectionState.SelectNewest(localCache.GetDiveLogList(dive => !known.Contains(DiveLogSerialNumberUtil.GetDiveID(dive))));
    }
}
