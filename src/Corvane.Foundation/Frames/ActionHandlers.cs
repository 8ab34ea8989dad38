namespace Corvane.Foundation;

/// <summary>Raises an event so that a listener that fails stops neither the others nor the one who raises it.</summary>
public static class ActionHandlers
{
    public static void InvokeEach(this Action? handlers)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(handlers)) Guard(handler);
    }

    public static void InvokeEach<T>(this Action<T>? handlers, T argument)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(handlers)) Guard(() => handler(argument));
    }

    private static void Guard(Action handler)
    {
        try
        {
            handler();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"ActionHandlers: Error invoking: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
