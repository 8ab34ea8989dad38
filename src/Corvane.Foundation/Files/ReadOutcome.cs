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

    internal ReadOutcome(T value) => (_value, IsFound) = (value, true);

    internal ReadOutcome(Exception failure, bool isAbsent) => (Failure, IsAbsent) = (failure, isAbsent);

    public bool IsFound { get; }

    public bool IsAbsent { get; }

    public bool IsUnreadable => !IsFound && !IsAbsent;

    /// <summary>Why there is no value; none when it was found.</summary>
    public Exception? Failure { get; }

    /// <summary>What was found. Fails where there is nothing, too.</summary>
    public T Value
    {
        get
        {
            if (!IsFound) ExceptionDispatchInfo.Throw(Failure!);
            return _value!;
        }
    }

    /// <summary>What was found; the type's default where there is nothing.</summary>
    public T? ValueOrDefault => IsAbsent ? default : Value;

    /// <summary>What was found, or what stands in where there is nothing.</summary>
    public T Or(T otherwise) => IsAbsent ? otherwise : Value;
}

/// <summary>Makes the three outcomes.</summary>
public static class ReadOutcome
{
    public static ReadOutcome<T> Found<T>(T value)
        where T : notnull => new(value);

    /// <summary>The system says that there is nothing.</summary>
    /// <param name="missing">How it says so.</param>
    public static ReadOutcome<T> Absent<T>(Exception? missing = null)
        where T : notnull => new(missing ?? new FileNotFoundException(), isAbsent: true);

    public static ReadOutcome<T> Unreadable<T>(Exception obstacle)
        where T : notnull => new(obstacle, isAbsent: false);
}
