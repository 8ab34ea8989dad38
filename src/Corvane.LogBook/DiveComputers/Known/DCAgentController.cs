using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The known dive computers of the open account, one agent each.</summary>
/// <remarks>For the main thread.</remarks>
public sealed class DCAgentController
{
    private readonly StoredDiveComputerController _storedDiveComputerController;
    private readonly CustomDiveComputerService _customDiveComputerService;
    private readonly Func<long, IReadOnlyList<DiveLog>?> _retrieveDiveLogs;
    private readonly List<DCDeviceAgent> _agents = [];

    /// <param name="storedDiveComputerController">Tells which dive computers there are.</param>
    /// <param name="customDiveComputerService">Keeps what the diver chose for them.</param>
    /// <param name="retrieveDiveLogs">The dives of a serial number; none while the log book is being read.</param>
    public DCAgentController(
        StoredDiveComputerController storedDiveComputerController,
        CustomDiveComputerService customDiveComputerService,
        Func<long, IReadOnlyList<DiveLog>?> retrieveDiveLogs)
    {
        (_storedDiveComputerController, _customDiveComputerService, _retrieveDiveLogs) =
            (storedDiveComputerController, customDiveComputerService, retrieveDiveLogs);
        storedDiveComputerController.OnStoredDiveComputerAdded += Follow;
        storedDiveComputerController.OnStoredDiveComputerUpdated += Follow;
        storedDiveComputerController.OnStoredDiveComputerRemoved += RemoveAgent;
    }

    /// <summary>There are other agents, or one knows more of its dive computer.</summary>
    public event Action? Changed;

    /// <summary>None while no account is open: then there are no agents.</summary>
    public AccountSession? Session { get; private set; }

    public int AgentCount => _agents.Count;

    /// <summary>As they are now; the list doesn't follow.</summary>
    public List<DCDeviceAgent> GetAgentList() => [.. _agents];

    public DCDeviceAgent? GetModelByDeviceId(string deviceId) => deviceId.Length == 0 ? null : _agents.Find(agent => agent.DeviceId == deviceId);

    public DCDeviceAgent? GetBySerialNumber(long serialNumber) => _agents.Find(agent => agent.SerialNumber == serialNumber);

    public DCDeviceAgent? GetLastConnectedAgent()
        => _storedDiveComputerController.GetLastConnectedDiveComputer() is { } computer ? GetBySerialNumber(computer.SerialNumber) : null;

    /// <summary>
    /// Another account has other dive computers. When one could not be closed, its agents go over to the session in which it
    /// goes on.
    /// </summary>
    /// <returns>Whether the agents have stayed.</returns>
    public bool FollowSession(AccountSession? session)
    {
        var isSameAccount = session is not null && session.Account == Session?.Account;
        if (!isSameAccount) DCAgentClear();
        Session = session;
        if (session is null) return false;
        foreach (var agent in _agents) agent.Session = session;
        session.Cancellation.Register(() => EventProcessor.instance.QueueEvent(() => StopWork(session)));
        return isSameAccount;
    }

    /// <summary>When the log book has been read, or somebody else has changed it: one agent for each dive computer that it knows.</summary>
    public void PreloadDCAgents()
    {
        var computers = _storedDiveComputerController.GetCachedLinkedDevices();
        // A connected one goes on, whatever was read.
        _agents.RemoveAll(agent => !agent.IsConnected && Array.TrueForAll(computers, computer => computer.SerialNumber != agent.SerialNumber));
        foreach (var computer in computers) UpdatingCachedLinkedDevice(computer);
        foreach (var agent in _agents)
            agent.CustomDiveComputer = _customDiveComputerService.GetBySerialNumber(agent.SerialNumber) ?? agent.CustomDiveComputer;
        Changed.Raise();
    }

    /// <summary>An id belongs to the dive computer that was connected by it last.</summary>
    public void GiveDeviceId(DCDeviceAgent agent, string? deviceId)
    {
        if (GetModelByDeviceId(deviceId ?? "") is { } former) former.CachedLinkedDevice.DeviceID = null;
        agent.CachedLinkedDevice.DeviceID = deviceId;
    }

    public void DCAgentClear()
    {
        foreach (var agent in _agents) agent.StopWork();
        _agents.Clear();
        Changed.Raise();
    }

    private void StopWork(AccountSession session)
    {
        foreach (var agent in _agents.Where(agent => agent.Session == session)) agent.StopWork();
    }

    private void RemoveAgent(long serialNumber)
    {
        _agents.RemoveAll(agent => agent.SerialNumber == serialNumber);
        Changed.Raise();
    }

    private void Follow(CachedLinkedDevice computer)
    {
        UpdatingCachedLinkedDevice(computer);
        Changed.Raise();
    }

    private void UpdatingCachedLinkedDevice(CachedLinkedDevice computer)
    {
        if (Session is null) return;
        var agent = GetBySerialNumber(computer.SerialNumber) ?? CreateModel(Session, computer);
        agent.CachedLinkedDevice = computer;
        GiveDeviceId(agent, computer.DeviceID);
    }

    private DCDeviceAgent CreateModel(AccountSession session, CachedLinkedDevice computer)
    {
        var settings = _customDiveComputerService.GetBySerialNumber(computer.SerialNumber) ?? new CustomDiveComputerModel();
        var agent = new DCDeviceAgent(session, computer, settings, _retrieveDiveLogs);
        DiveManifestDownloadUtil.LoadManifestRecordsToAgent(agent);
        _agents.Add(agent);
        return agent;
    }
}
