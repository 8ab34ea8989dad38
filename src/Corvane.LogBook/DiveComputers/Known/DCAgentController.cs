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
        storedDiveComputerController.OnStoredDiveComputerAdded += UpdatingCachedLinkedDevice;
        storedDiveComputerController.OnStoredDiveComputerUpdated += UpdatingCachedLinkedDevice;
        storedDiveComputerController.OnStoredDiveComputerRemoved += RemoveAgent;
    }

    /// <summary>None while no account is open: then there are no agents.</summary>
    public AccountSession? Session { get; private set; }

    public int AgentCount => _agents.Count;

    public List<DCDeviceAgent> GetAgentList() => [.. _agents];

    public DCDeviceAgent? GetModelByDeviceId(string deviceId) => deviceId.Length == 0 ? null : _agents.Find(agent => agent.DeviceId == deviceId);

    public DCDeviceAgent? GetBySerialNumber(long serialNumber) => _agents.Find(agent => agent.SerialNumber == serialNumber);

    public DCDeviceAgent? GetLastConnectedAgent()
        => _storedDiveComputerController.GetLastConnectedDiveComputer() is { } computer ? GetBySerialNumber(computer.SerialNumber) : null;

    /// <summary>When the log book has been read: one agent for each dive computer that it knows.</summary>
    public void PreloadDCAgents(AccountSession session)
    {
        DCAgentClear();
        Session = session;
        foreach (var computer in _storedDiveComputerController.GetCachedLinkedDevices()) CreateModel(computer);
    }

    public void DCAgentClear()
    {
        _agents.Clear();
        Session = null;
    }

    private void RemoveAgent(long serialNumber) => _agents.RemoveAll(agent => agent.SerialNumber == serialNumber);

    private void UpdatingCachedLinkedDevice(CachedLinkedDevice computer)
    {
        if (GetBySerialNumber(computer.SerialNumber) is { } agent) agent.CachedLinkedDevice = computer;
        else CreateModel(computer);
    }

    private void CreateModel(CachedLinkedDevice computer)
    {
        if (Session is null) return;
        var settings = _customDiveComputerService.GetBySerialNumber(computer.SerialNumber) ?? new CustomDiveComputerModel();
        _agents.Add(new DCDeviceAgent(Session, computer, settings, _retrieveDiveLogs));
    }
}
