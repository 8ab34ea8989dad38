namespace Corvane.Foundation;

/// <summary>
/// The keys with which calls are signed: those of one account, or a guest's. When they have expired, all callers wait for one
/// renewal, which is cancelled when nobody waits any more.
/// </summary>
/// <param name="known">Keys that came another way, such as by signing in.</param>
/// <param name="renew">Fetches new keys, on any thread.</param>
/// <param name="owner">What tells one sign-in from another. When it changes, the former keys may be somebody else's.</param>
public sealed class CredentialSource(Func<TemporaryCredentials?> known, Func<CancellationToken, Task<Renewal>> renew, Func<string?>? owner = null)
{
    private readonly Lock _gate = new();
    private TemporaryCredentials? _renewed;
    private TemporaryCredentials? _refused;
    private Running? _running;
    private string? _owner;

    /// <summary>Good keys, or why there are none.</summary>
    public async Task<Renewal> Get(CancellationToken cancellation = default)
    {
        Running running;
        lock (_gate)
        {
            if (owner?.Invoke() is var current && current != _owner) (_owner, _renewed, _running) = (current, null, null);
            if (GoodOnes() is { } good) return new(good);
            running = _running ??= Begin();
            running.Waiting++;
        }

        try
        {
            return await running.Result.WaitAsync(cancellation).ConfigureAwait(false);
        }
        finally
        {
            lock (_gate)
            {
                if (--running.Waiting == 0)
                {
                    running.End.Cancel();
                    if (_running == running) _running = null;
                }
            }
        }
    }

    /// <summary>Notes that the service no longer accepts these keys, even if they seem not to have expired. Then older ones are no good either.</summary>
    public void Refuse(TemporaryCredentials credentials)
    {
        lock (_gate)
        {
            if (credentials == GoodOnes()) (_refused, _renewed) = (known(), null);
        }
    }

    private TemporaryCredentials? GoodOnes()
        => new[] { known(), _renewed }.Where(keys => keys is { HaveExpired: false } && keys != _refused).MaxBy(keys => keys!.Expiration);

    private Running Begin()
    {
        var end = new CancellationTokenSource();
        var renewedFor = _owner;
        return new(end, Task.Run(async () =>
        {
            var renewal = await renew(end.Token).ConfigureAwait(false);
            lock (_gate)
            {
                if (renewedFor == _owner) _renewed = renewal.Credentials ?? _renewed;
            }

            return renewal;
        }));
    }

    private sealed class Running(CancellationTokenSource end, Task<Renewal> result)
    {
        public CancellationTokenSource End => end;
        public Task<Renewal> Result => result;
        public int Waiting { get; set; }
    }
}
