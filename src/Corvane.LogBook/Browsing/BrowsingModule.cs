using Corvane.LogBook.Store;

namespace Corvane.LogBook.Browsing;

/// <summary>What all screens share of the open log book's dives: which are listed, and which are selected.</summary>
public sealed class BrowsingModule : IDisposable
{
    private readonly SelectionStateController _selectionFollowsDives;

    public BrowsingModule(ILocalCache localCache, SelectionState selection)
    {
        Selection = selection;
        _selectionFollowsDives = new(selection, localCache);
        Panels = new(localCache, selection);
        Rows = new(localCache, selection, Names);
    }

    public SelectionState Selection { get; }

    /// <summary>Hands the selected dives to the panels of the log book.</summary>
    public DiveDisplayPanelController Panels { get; }

    /// <summary>The dives under the filter.</summary>
    public DiveListRows Rows { get; }

    /// <summary>The rooms above put in what they know.</summary>
    public DiveNames Names { get; } = new();

    /// <summary>The diver calls dive computers by other names now. May be called on any thread.</summary>
    public void FollowNames()
    {
        Rows.RefreshList();
        EventProcessor.instance.QueueEvent(() => _ = Selection.FindAgain());
    }

    public void Dispose()
    {
        Rows.Dispose();
        Panels.Dispose();
        _selectionFollowsDives.Dispose();
    }
}
