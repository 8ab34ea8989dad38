namespace Corvane.Foundation;

/// <summary>Whether the machine has a network, and whether the cloud has answered. Its events come on the main thread.</summary>
public static class InternetVerifier
{
    private static readonly TimeSpan Interval = TimeSpan.FromSeconds(2);
    private static bool _isReachable;
    private static IMainLoop? _pollsOn;

    /// <summary>The cloud became available or unavailable.</summary>
    public static event Action<bool>? OnAvailabilityChange;

    /// <summary>The regular check found that the cloud can be reached again, or no longer.</summary>
    public static event Action<bool>? OnRechabilityChange;

    public static bool WasServerLastContactSuccessfull { get; private set; }

    /// <summary>The machine has a network; no server is asked.</summary>
    public static bool IsInternetAvailable => MachinePorts.Reachability.HasNetwork;

    public static bool IsServerAvailable => IsInternetAvailable && WasServerLastContactSuccessfull;

    public static bool IsInternetOn() => IsInternetAvailable;

    /// <summary>Notes how the last contact with the cloud ended. Callable from any thread.</summary>
    public static void SetOnline(bool isOnline)
    {
        WasServerLastContactSuccessfull = isOnline;
        if (MachinePorts.MainLoop.IsMainThread) OnAvailabilityChange.Raise(isOnline);
        else EventProcessor.instance.QueueEvent(() => OnAvailabilityChange.Raise(isOnline));
    }

    /// <summary>Starts the regular check, from the main thread; once is enough.</summary>
    public static void StartReachableRoutine()
    {
        if (_pollsOn == MachinePorts.MainLoop) return;
        _pollsOn = MachinePorts.MainLoop;
        _ = Poll(_pollsOn);
    }

    private static async Task Poll(IMainLoop loop)
    {
        while (true)
        {
            await loop.Delay(Interval);
            var isReachable = IsServerAvailable;
            if (isReachable == _isReachable) continue;
            _isReachable = isReachable;
            OnAvailabilityChange.Raise(isReachable);
            OnRechabilityChange.Raise(isReachable);
        }
    }
}
