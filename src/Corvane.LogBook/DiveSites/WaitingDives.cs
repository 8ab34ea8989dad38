namespace Corvane.LogBook.DiveSites;

/// <summary>Dives by their ids, each once, in the order in which they came, except for those that are to come first.</summary>
internal sealed class WaitingDives
{
    private readonly LinkedList<string> _order = new();
    private readonly Dictionary<string, LinkedListNode<string>> _places = [];

    public int Count => _places.Count;

    public void Add(string diveId)
    {
        if (!_places.ContainsKey(diveId)) _places[diveId] = _order.AddLast(diveId);
    }

    /// <summary>Those of them that wait go to the front, in this order.</summary>
    public void PutFirst(IReadOnlyList<string> diveIds)
    {
        foreach (var id in diveIds.Reverse())
        {
            if (!_places.TryGetValue(id, out var place)) continue;
            _order.Remove(place);
            _order.AddFirst(place);
        }
    }

    public string? TakeFirst()
    {
        if (_order.First?.Value is not { } id) return null;
        Remove(id);
        return id;
    }

    public bool Remove(string diveId)
    {
        if (!_places.Remove(diveId, out var place)) return false;
        _order.Remove(place);
        return true;
    }

    public void Clear()
    {
        _order.Clear();
        _places.Clear();
    }
}
