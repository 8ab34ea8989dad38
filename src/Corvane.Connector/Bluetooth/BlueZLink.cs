using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>A device that BlueZ has connected, until BlueZ says that it isn't any more.</summary>
internal abstract class BlueZLink : IBluetoothLink
{
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private bool _mayDrop;

    /// <param name="hold">Ends with the link.</param>
    protected BlueZLink(BlueZBus bus, BlueZDevice device, BlueZHold hold)
    {
        (Bus, Device, Hold) = (bus, device, hold);
        bus.Changed += Hear;
        bus.Removed += HearRemoval;
        if (!device.IsConnected) End();
    }

    public string Address => Device.Address;

    public Task Ended => _ended.Task;

    protected BlueZBus Bus { get; }

    protected BlueZDevice Device { get; }

    protected BlueZHold Hold { get; }

    public async Task Disconnect()
    {
        await Device.Disconnect().ConfigureAwait(false);
        End();
    }

    /// <summary>The work may lose the device, and connect it again. The link ends only if it isn't connected after that.</summary>
    protected async Task<T> Keep<T>(Func<Task<T>> work)
    {
        _mayDrop = true;
        try
        {
            return await work().ConfigureAwait(false);
        }
        finally
        {
            _mayDrop = false;
            if (!Device.IsConnected) End();
        }
    }

    protected virtual void Hear(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news)
    {
        if (changed.Path == Device.Path && !Device.IsConnected && !_mayDrop) End();
    }

    private void HearRemoval(BlueZObject removed)
    {
        if (removed.Path == Device.Path) End();
    }

    private void End()
    {
        if (_ended.Task.IsCompleted) return;
        Bus.Changed -= Hear;
        Bus.Removed -= HearRemoval;
        _ = Hold.Release();
        _ended.TrySetResult();
    }
}
