using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// The dive computers that a search has found, with their ids, by which alone two of a model differ. The diver picks one, and
/// then has to wait for what becomes of it.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed class BTDeviceSimpleList
{
    private static readonly TimeSpan DisabledItemSelectionDuration = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan DurationAfterError = TimeSpan.FromSeconds(0.5);

    private readonly List<DiscoveredDeviceModel> _items = [];
    private string? _selectedId;
    private DateTimeOffset _restsUntil;

    public event Action? Changed;

    public IReadOnlyList<DiscoveredDeviceModel> Items => _items;

    /// <summary>A dive computer that is listed already stays where it is. Other devices don't belong here.</summary>
    public void UpdateItem(DeviceDiscoveredEvent device)
    {
        if (!BluetoothPersistentDeviceDiscover.IsDiveComputer(device.Name)) return;
        var index = _items.FindIndex(item => item.DeviceId == device.Address);
        if (index < 0) _items.Add(new(device.Address, device.Name, device.Address, device.Name, 0, 0) { State = DiveComputerState.NotDetected });
        else _items[index] = _items[index] with { Name = device.Name, ModelName = device.Name };
        Changed.Raise();
    }

    /// <summary>Answers false when it is too soon after another one.</summary>
    public bool Select(string deviceId)
    {
        if (MachinePorts.Clock.GetUtcNow() < _restsUntil) return false;
        for (var i = 0; i < _items.Count; i++) _items[i] = _items[i] with { Text = _items[i].DeviceId, HasFailed = false };
        _selectedId = deviceId;
        ShowState(deviceId, "dc_bt/connecting");
        Rest(DisabledItemSelectionDuration);
        return true;
    }

    /// <summary>The one that was picked has not been connected. Answers false when none was.</summary>
    public bool OnItemError()
    {
        if (_selectedId is not { } failed) return false;
        _selectedId = null;
        ShowState(failed, "common/error", hasFailed: true);
        Rest(DurationAfterError);
        return true;
    }

    public void Clear()
    {
        _items.Clear();
        (_selectedId, _restsUntil) = (null, default);
        Changed.Raise();
    }

    private void Rest(TimeSpan time) => _restsUntil = MachinePorts.Clock.GetUtcNow() + time;

    private void ShowState(string deviceId, string term, bool hasFailed = false)
    {
        var index = _items.FindIndex(item => item.DeviceId == deviceId);
        if (index < 0) return;
        _items[index] = _items[index] with { Text = $"{LocalizeHelper.Get(term)} · {deviceId}", HasFailed = hasFailed };
        Changed.Raise();
    }
}
