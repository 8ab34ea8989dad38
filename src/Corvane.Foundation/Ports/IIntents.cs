namespace Corvane.Foundation;

/// <summary>Requests that applications send each other, on systems that have them. A desktop has none.</summary>
public interface IIntents
{
    /// <summary>The one that has started this application; none when the diver did.</summary>
    Intent? Starting { get; }

    /// <summary>What the sender has put behind <see cref="Intent.Data"/>.</summary>
    Stream Open(Uri data);

    void Broadcast(Intent intent);
}

/// <summary>One such request.</summary>
public sealed record Intent(string Action)
{
    public Uri? Data { get; init; }

    public IReadOnlyDictionary<string, object> Extras { get; init; } = new Dictionary<string, object>();

    /// <summary>The only one to get it; none when it is for whoever understands it.</summary>
    public (string Package, string Class)? Component { get; init; }

    public bool IsNewTask { get; init; }
}

public sealed class NoIntents : IIntents
{
    public Intent? Starting => null;

    public Stream Open(Uri data) => throw new NotSupportedException("Nothing is handed over here.");

    public void Broadcast(Intent intent) => throw new NotSupportedException("Nobody gets it here.");
}
