using System.Collections.Concurrent;

namespace Corvane.Connector;

/// <summary>Limits for what devices take their time for. None runs out while the diver is asked about the device, however long they take.</summary>
internal sealed class TimeLimits
{
    private readonly ConcurrentDictionary<CancellationTokenSource, (string DeviceId, TimeSpan Length)> _running = new();

    /// <summary>The devices about which the diver is asked now.</summary>
    private readonly ConcurrentDictionary<string, bool> _asked = new(StringComparer.OrdinalIgnoreCase);

    public TimeLimits(IBluetooth bluetooth)
    {
        bluetooth.PinRequested += question =>
        {
            _asked[question.DeviceID] = true;
            SetAll(question.DeviceID);
        };
        bluetooth.PinSettled += deviceId =>
        {
            _asked.TryRemove(deviceId, out _);
            SetAll(deviceId);
        };
    }

    /// <summary>Fails with a <see cref="TimeoutException"/> when the work takes longer.</summary>
    /// <param name="work">Is given up with its token, or goes on unheeded.</param>
    public async Task<T> Keep<T>(string deviceId, TimeSpan length, Func<CancellationToken, Task<T>> work, CancellationToken cancellation = default)
    {
        using var time = new CancellationTokenSource(length, MachinePorts.Clock);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(time.Token, cancellation);
        _running[time] = (deviceId, length);
        try
        {
            if (_asked.ContainsKey(deviceId)) Set(time, deviceId, length);
            return await work(end.Token).ConfigureAwait(false);
        }
        catch (OperationCanceledException) when (time.IsCancellationRequested && !cancellation.IsCancellationRequested)
        {
            throw new TimeoutException();
        }
        finally
        {
            _running.TryRemove(time, out _);
        }
    }

    private void SetAll(string deviceId)
    {
        foreach (var (time, (id, length)) in _running)
            if (id.Equals(deviceId, StringComparison.OrdinalIgnoreCase)) Set(time, deviceId, length);
    }

    private void Set(CancellationTokenSource time, string deviceId, TimeSpan length)
    {
        try
        {
            time.CancelAfter(_asked.ContainsKey(deviceId) ? Timeout.InfiniteTimeSpan : length);
        }
        catch (ObjectDisposedException)
        {
            // The work has just ended.
        }
    }
}
