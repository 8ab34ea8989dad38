/*
 * Calls each delegate of an event by itself through Guard, on the raising thread, because a plain
 * invocation would stop at the first one that throws.
 */
namespace Corvane.Foundation;

/// <summary>Raises events so that a listener that fails is logged and the others still hear them, in order.</summary>
public static class Listeners
{
    /// <summary>
    /// An event without listeners is null, which enumerates as an empty list, so callers need no
    /// null check.
    /// </summary>
    public static void Raise(this Action? listeners)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) Guard(listener);
    }

    public static void Raise<T>(this Action<T>? listeners, T argument)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) Guard(() => listener(argument));
    }

    public static void Raise<T1, T2>(this Action<T1, T2>? listeners, T1 first, T2 second)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) Guard(() => listener(first, second));
    }

    public static void Raise<T1, T2, T3>(this Action<T1, T2, T3>? listeners, T1 first, T2 second, T3 third)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) Guard(() => listener(first, second, third));
    }

    public static void Raise<T>(this EventHandler<T>? listeners, object sender, T argument)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) Guard(() => listener(sender, argument));
    }

    /// <summary>
    /// Catches only what is thrown before the listener returns; the raising code is not told, so
    /// the log is the one trace of the failure.
    /// </summary>
    private static void Guard(Action listener)
    {
        try
        {
            listener();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"A listener failed: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
