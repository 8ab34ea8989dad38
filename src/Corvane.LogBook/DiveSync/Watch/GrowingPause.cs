namespace Corvane.LogBook.DiveSync;

/// <summary>The time until something is tried again: longer after each failure, and over as soon as the network returns.</summary>
internal sealed class GrowingPause(TimeSpan first, TimeSpan longest)
{
    private static readonly TimeSpan BetweenLooks = TimeSpan.FromSeconds(2);

    /// <summary>None while nothing has failed.</summary>
    private TimeSpan? _last;

    private bool _isOver;

    private static DateTimeOffset Now => MachinePorts.Clock.GetUtcNow();

    public void Reset() => _last = null;

    /// <summary>Ends the wait that is on, if there is one: what had failed may well succeed now.</summary>
    public void End() => _isOver = true;

    /// <summary>Without a network nothing has failed: then it waits for that alone.</summary>
    public async Task Wait(CancellationToken cancellation)
    {
        var hadNetwork = InternetVerifier.IsInternetAvailable;
        if (hadNetwork) _last = _last * 2 is not { } next ? first : next < longest ? next : longest;
        var end = Now + _last;
        _isOver = false;
        while (true)
        {
            var hasNetwork = InternetVerifier.IsInternetAvailable;
            if (hasNetwork && (_isOver || !hadNetwork || Now >= end)) return;
            hadNetwork = hasNetwork;
            await MachinePorts.MainLoop.Delay(BetweenLooks, cancellation);
        }
    }
}
