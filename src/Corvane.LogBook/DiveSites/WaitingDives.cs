namespace Corvane.LogBook.DiveSites;

/// <summary>Dives by their ids, in the order in which they came, but those on screen before all others.</summary>
internal sealed class WaitingDives
{
    private readonly HashSet<string> _waiting = [];

    /// <summary>Dives that are not on screen. Some may be in here twice, or not be waiting any more.</summary>
    private readonly Queue<string> _others = new();

    private Queue<string> _first = new();
    private HashSet<string> _onScreen = [];

    public int Count => _waiting.Count;

    public void Add(string diveId)
    {
        if (_waiting.Add(diveId)) (_onScreen.Contains(diveId) ? _first : _others).Enqueue(diveId);
    }

    /// <summary>Moves the dives that are on screen to the front.</summary>
    public void PutFirst(IReadOnlyList<string> diveIds)
    {
        _onScreen = [.. diveIds];
        foreach (var id in _first.Where(id => !_onScreen.Contains(id))) _others.Enqueue(id);
        _first = new(diveIds.Where(_waiting.Contains));
    }

    public string? TakeFirst()
    {
        while (_first.TryDequeue(out var id) || _others.TryDequeue(out id))
        {
            if (_waiting.Remove(id)) return id;
        }

        return null;
    }
}
