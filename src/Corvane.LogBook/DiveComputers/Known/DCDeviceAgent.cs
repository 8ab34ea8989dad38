using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// A known dive computer, whether it is connected or not, and all that is done with it. It belongs to one serial number
/// and to one account: what it writes goes through its <see cref="Session"/>, and nothing is written after that has ended.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed class DCDeviceAgent
{
    internal DCDeviceAgent(
        AccountSession session, CachedLinkedDevice computer, CustomDiveComputerModel settings, Func<long, IReadOnlyList<DiveLog>?> retrieveDiveLogs)
    {
        (Session, CachedLinkedDevice, CustomDiveComputer) = (session, computer, settings);
        CacheInterface = new AgentDiveLogCacheInterface(retrieveDiveLogs, computer.SerialNumber);
        BluetoothObserver = new AgentBluetoothDetectionObserver(() => IsConnected, () => DeviceId);
        DCCommandQ.OnStartCommand += command => ConnectionRelay.ForgetFailure(command.SubjectId);
    }

    /// <summary>The account whose dive computer this is. All folders are to be taken from here.</summary>
    public AccountSession Session { get; internal set; }

    public uint SerialNumber => CachedLinkedDevice.SerialNumber;

    /// <summary>By which it is connected; empty when another computer goes by that id now.</summary>
    public string DeviceId => CachedLinkedDevice.DeviceID ?? "";

    /// <summary>Name, serial number and firmware, as they are stored.</summary>
    public CachedLinkedDevice CachedLinkedDevice { get; internal set; }

    /// <summary>What the diver chose for it.</summary>
    public CustomDiveComputerModel CustomDiveComputer { get; internal set; }

    /// <summary>How it hands out its dives.</summary>
    public LogSupportedFormat SupportedLogFormat { get; set; } = LogSupportedFormat.QuilletNativeFormat;

    /// <summary>None while it isn't connected.</summary>
    public ConnectedOneTimeDevice? ConnectedDevice
    {
        get;
        internal set => (field, HasReadList) = (value, null);
    }

    /// <summary>Its list of dives, the newest first, as it was read last. One list for the agent's life.</summary>
    public List<ManifestRecord> ManifestCache { get; } = [];

    /// <summary>
    /// Whether its list of dives could be read on this connection; none before that was tried. Asked once more on the same
    /// connection, a dive computer goes on where the list broke off.
    /// </summary>
    public bool? HasReadList { get; internal set; }

    public AgentDiveLogCacheInterface CacheInterface { get; }

    /// <summary>Everything that is said to the connected dive computer goes through here: it answers one command at a time.</summary>
    public DiveComputerQueue DCCommandQ { get; } = new();

    public AgentDownloadManagementCollection DownloadsManagement { get; } = new();

    public AgentConnectionRelay ConnectionRelay { get; } = new();

    public AgentBluetoothDetectionObserver BluetoothObserver { get; }

    public AutoConnection AutoConnection { get; } = new();

    /// <summary>Notices about this dive computer are being shown already.</summary>
    public bool NotifInitialized { get; set; }

    /// <summary>Air integration is off, as far as is known, and can be turned on.</summary>
    public bool EnableAiAvailable { get; set; }

    public bool IsConnected => ConnectedDevice is not null;

    public string CustomOrDefaultName => DCAgentUtil.FetchCustomOrDefaultName(this);

    /// <summary>The dive computer has gone. A final action still runs, and finds that out.</summary>
    public void Reset()
    {
        ConnectedDevice = null;
        BluetoothObserver.SetDetectionState(DiveComputerState.NotDetected);
        DropCommands();
    }

    /// <summary>The account is being closed. What the running command brings will not be stored.</summary>
    internal void StopWork()
    {
        DCCommandQ.ClearFinalAction();
        DropCommands();
    }

    /// <summary>The last command tells everybody who followed a run of others that it is over.</summary>
    private void DropCommands()
    {
        DownloadsManagement.Clear();
        DCCommandQ.Clear();
        DCCommandQ.AddToQueue(CommandEvent.CLEAR, () => { });
    }
}
