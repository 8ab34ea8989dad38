namespace Corvane.Connector;

/// <summary>
/// A device in this program's hands, from the first attempt to connect or to pair it until its link has ended. BlueZ's questions
/// about it reach the diver, and while it is being connected no search disturbs that.
/// </summary>
/// <param name="claim">Keeps others from connecting the device.</param>
internal sealed class BlueZHold(BlueZAdapter adapter, BlueZDevice device, IDisposable? claim)
{
    private int _isResting;

    /// <summary>Ends when the device can be connected.</summary>
    public async Task Begin()
    {
        await adapter.Agent.Attend(device).ConfigureAwait(false);
        await Rest().ConfigureAwait(false);
    }

    public Task Rest() => Interlocked.Exchange(ref _isResting, 1) == 0 ? adapter.Rest() : Task.CompletedTask;

    /// <summary>The search goes on.</summary>
    public Task GoOn() => Interlocked.Exchange(ref _isResting, 0) == 1 ? adapter.GoOn() : Task.CompletedTask;

    /// <summary>The device is free at once.</summary>
    public Task Release()
    {
        claim?.Dispose();
        return Task.WhenAll(adapter.Agent.Leave(device), GoOn());
    }
}
