namespace Corvane.Foundation;

/// <summary>Requests that applications send each other, on systems that have them. A desktop has none.</summary>
public interface IIntents
{
    /// <summary>The request that has started this application; none when the diver did.</summary>
    Intent? Starting { get; }

    /// <summary>Opens the content to which the <see cref="Intent.Data"/> of a request leads.</summary>
    Stream Open(Uri data);

    void Broadcast(Intent intent);
}

/// <summary>A request from one application to others.</summary>
public sealed record Intent(string Action)
{
    public Uri? Data { get; init; }

    public IReadOnlyDictionary<string, object> Extras { get; init; } = new Dictionary<string, object>();

    /// <summary>The only receiver; none when any application that understands the request may get it.</summary>
    public (string Package, string Class)? Component { get; init; }

    public bool IsNewTask { get; init; }
}

public sealed class NoIntents : IIntents
{
    public Intent? Starting => null;

    public Stream Open(Uri data) => throw new NotSupportedException("Nothing is handed over here.");

    public void Broadcast(Intent intent) => throw new NotSupportedException("Nobody gets it here.");
}
