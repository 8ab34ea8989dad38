/*
 * Keeps one row for each stored dive computer that has an agent, and raises Changed when the rows
 * are rebuilt or one of them differs. Reload builds them all anew after a change of agents,
 * settings or language, while a detection or signal event goes through Update, which describes
 * only the row with that device id again. The constructor subscribes and loads once. Stop has to
 * be called at the end, because the module's events and the static language event otherwise keep
 * the list alive and reloading.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The dive computers that the open log book knows, the last seen first, and which of them are in reach.</summary>
/// <remarks>For the main thread. Follows all changes until it is stopped.</remarks>
public sealed class KnownDiveComputerList
{
    private readonly DiveComputerModule _module;
    /// <summary>
    /// Runs parallel to _rows: the agent at an index is the one that the row there describes, and
    /// Update relies on that. Reload fills both together.
    /// </summary>
    private readonly List<DCDeviceAgent> _followed = [];
    private List<DiscoveredDeviceModel> _rows = [];

    public KnownDiveComputerList(DiveComputerModule module)
    {
        _module = module;
        module.Agents.Changed += Reload;
        module.Settings.onAddOrUpdate += FollowSettings;
        LocalizeHelper.LanguageChanged += Reload;
        module.Discovered.OnDeviceDiscovered += FollowSignal;
        module.Discovered.OnDeviceUpdated += FollowSignal;
        module.Discovered.OnDeviceRemoved += FollowSignal;
        Reload();
    }

    public event Action? Changed;

    public IReadOnlyList<DiscoveredDeviceModel> Rows => _rows;

    /// <summary>Reads what is stored anew.</summary>
    public void Reload()
    {
        // The old handlers go first, or an agent that stays would call FollowDetection twice once
        // the loop has subscribed again.
        Unfollow();
        _rows = [];
        foreach (var computer in StoredDiveComputerController.SortByLastSeen(_module.Computers.GetCachedLinkedDevices()))
        {
            // Until the log book has been read, nothing can be done with them.
            if (_module.Agents.GetBySerialNumber(computer.SerialNumber) is not { } agent) continue;
            agent.BluetoothObserver.BluetoothDetectionResponse += FollowDetection;
            _followed.Add(agent);
            _rows.Add(Describe(agent));
        }

        Changed.Raise();
    }

    public void Stop()
    {
        _module.Agents.Changed -= Reload;
        _module.Settings.onAddOrUpdate -= FollowSettings;
        LocalizeHelper.LanguageChanged -= Reload;
        _module.Discovered.OnDeviceDiscovered -= FollowSignal;
        _module.Discovered.OnDeviceUpdated -= FollowSignal;
        _module.Discovered.OnDeviceRemoved -= FollowSignal;
        Unfollow();
    }

    private DiscoveredDeviceModel Describe(DCDeviceAgent agent)
    {
        var computer = agent.CachedLinkedDevice;
        var state = agent.BluetoothObserver.GetDetectionState();
        var text = state switch
        {
            DiveComputerState.Connected => LocalizeHelper.Get("dc_bt/connected"),
            DiveComputerState.Detected => LocalizeHelper.Get("dc_bt/in_reach"),
            _ => LocalizeHelper.Format("dc_bt/f_last_connected_0", UnitFormatter.ToRelativeFriendlyTime(computer.LastSeen)),
        };
        // Zero when discovery has no device with this id, so that a stored computer out of reach
        // still gets its row.
        var signal = _module.Discovered.GetDevice(agent.DeviceId)?.SignalStrength ?? 0;
        return new(agent.DeviceId, GetName(agent), text, computer.DeviceName ?? "", computer.ConnectionType, signal)
        {
            SerialNumber = agent.SerialNumber,
            State = state,
        };
    }

    /// <summary>With the serial number, where the diver has two of a model.</summary>
    private string GetName(DCDeviceAgent agent)
    {
        var name = agent.CustomOrDefaultName;
        // Two agents that are both called "Reef" each get their own serial number behind the name.
        var isOneOfSeveral = _module.Agents.GetAgentList().Any(other => other != agent && other.CustomOrDefaultName == name);
        return isOneOfSeveral ? $"{name} ({DiveLogSerialNumberUtil.SerialNumberToHex(agent.SerialNumber)})" : name;
    }

    /// <summary>
    /// Reloads all rows, since a new name can start or end a clash with another computer's name and
    /// so change that row as well.
    /// </summary>
    private void FollowSettings(CustomDiveComputerModel settings) => Reload();

    private void FollowDetection(string deviceId) => Update(deviceId);

    private void FollowSignal(object? sender, DiscoveredDevice device) => Update(device.Id);

    /// <summary>The others stay where they are: the diver may be about to click.</summary>
    private void Update(string deviceId)
    {
        var index = _rows.FindIndex(row => row.DeviceId == deviceId);
        // An id without a row, or a description that compares equal to the row shown, ends here
        // without raising Changed.
        if (index < 0 || Describe(_followed[index]) is var row && row == _rows[index]) return;
        _rows[index] = row;
        Changed.Raise();
    }

    private void Unfollow()
    {
        foreach (var agent in _followed) agent.BluetoothObserver.BluetoothDetectionResponse -= FollowDetection;
        _followed.Clear();
    }
}
