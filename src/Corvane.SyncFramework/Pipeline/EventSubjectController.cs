namespace Corvane.SyncFramework;

/// <summary>Tells its observers of events, on the thread on which these happen. Observers join before the first event, and for good.</summary>
public sealed class EventSubjectController<T> where T : IEvent
{
    private readonly List<Action<T>> _observers = [];

    public void AddOnEventListener(Action<T> onEvent) => _observers.Add(onEvent);

    /// <summary>Returns when all have heard of it. One that fails ends the telling, and the caller gets the failure.</summary>
    public void Invoke(T happened)
    {
        if (happened.TypeSubject is null) throw new ArgumentException("EventSubjectController: TypeSubject is null", nameof(happened));
        foreach (var observer in _observers) observer(happened);
    }
}
