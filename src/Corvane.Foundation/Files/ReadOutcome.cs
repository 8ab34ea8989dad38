using System.Runtime.ExceptionServices;

namespace Corvane.Foundation;

/// <summary>
/// What reading something has come to: it was found, it is absent, or it is unreadable. Unreadable says nothing of what is
/// there, so nothing can stand in for it: who asks for its value gets the obstacle as an exception, and writes nothing there.
/// </summary>
public sealed class ReadOutcome<T>
    where T : notnull
{
    private readonly T? _value;

    internal ReadOutcome(T? value, bool isFound, Exception? obstacle) => (_value, IsFound, Obstacle) = (value, isFound, obstacle);

    public bool IsFound { get; }

    public bool IsAbsent => !IsFound && !IsUnreadable;

    public bool IsUnreadable => Obstacle is not null;

    /// <summary>Why it is unreadable.</summary>
    public Exception? Obstacle { get; }

    /// <summary>What was found; the type's default where there is nothing.</summary>
    public T? ValueOrDefault
    {
        get
        {
            if (Obstacle is not null) ExceptionDispatchInfo.Throw(Obstacle);
            return _value;
        }
    }

    /// <summary>What was found, or what stands in where there is nothing.</summary>
    public T Or(T otherwise) => ValueOrDefault is { } value && IsFound ? value : otherwise;
}

/// <summary>Makes the three outcomes.</summary>
public static class ReadOutcome
{
    public static ReadOutcome<T> Found<T>(T value)
        where T : notnull => new(value, isFound: true, obstacle: null);

    /// <summary>The system says that there is nothing.</summary>
    public static ReadOutcome<T> Absent<T>()
        where T : notnull => new(default, isFound: false, obstacle: null);

    public static ReadOutcome<T> Unreadable<T>(Exception obstacle)
        where T : notnull => new(default, isFound: false, obstacle);
}
