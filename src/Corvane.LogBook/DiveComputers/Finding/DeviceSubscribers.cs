/*
 * Keeps callbacks in one list per case-sensitive key, and passes an alert to those under its key
 * in the order they were added.
 */
using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Who wants to hear of which devices, by their id or by their name.</summary>
internal sealed class DeviceSubscribers
{
    private readonly Dictionary<string, List<Action<DeviceAlertType, DiscoveredDevice>>> _callbacks = new(StringComparer.Ordinal);

    public void Add(string key, Action<DeviceAlertType, DiscoveredDevice> callback)
    {
        if (!_callbacks.TryGetValue(key, out var callbacks)) _callbacks[key] = callbacks = [];
        // Duplicates are kept: a callback added twice is called twice per alert, and takes two
        // calls of Remove to go.
        callbacks.Add(callback);
    }

    public bool Contains(string key, Action<DeviceAlertType, DiscoveredDevice> callback)
        => _callbacks.TryGetValue(key, out var callbacks) && callbacks.Contains(callback);

    public void Remove(string key, Action<DeviceAlertType, DiscoveredDevice> callback)
    {
        if (_callbacks.TryGetValue(key, out var callbacks)) callbacks.Remove(callback);
    }

    /// <summary>A callback may subscribe and unsubscribe.</summary>
    public void Notify(string key, DeviceAlertType alert, DiscoveredDevice device)
    {
        if (!_callbacks.TryGetValue(key, out var callbacks)) return;
        // Loops over a copy, as a change to the list by a callback would make the loop throw. One
        // removed meanwhile is still called this time.
        foreach (var callback in callbacks.ToList()) callback.Raise(alert, device);
    }
}
