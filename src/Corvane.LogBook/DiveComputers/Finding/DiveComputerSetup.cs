using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Gives a dive computer that has just been connected its agent, and the agent the first commands.</summary>
internal sealed class DiveComputerSetup(StoredDiveComputerController computers, CustomDiveComputerService settings, DCAgentController agents)
{
    /// <summary>Begins what a dive computer does by itself when it is connected: its list of dives, and the new ones if the diver wants that.</summary>
    public Action<DCDeviceAgent> AutoDownload { get; set; } = _ => { };

    /// <summary>Tells of a newer firmware, if there is one.</summary>
    public Action<DCDeviceAgent> FirmwareUpdateCheck { get; set; } = _ => { };

    /// <summary>See <see cref="KnownDiveComputers.AllRead"/>.</summary>
    public Func<Task> WaitForKnown { get; init; } = () => Task.CompletedTask;

    /// <summary>The ids of all known dive computers.</summary>
    public IReadOnlyCollection<string> KnownIds => [.. agents.GetAgentList().Select(agent => agent.DeviceId)];

    /// <summary>A new dive computer is asked who it is, and stored. Fails when it doesn't tell, and with the account.</summary>
    public async Task<IDeviceResponse> FindAgent(ConnectedDiveComputer computer)
    {
        await WaitForKnown();
        var session = agents.Session ?? throw new OperationCanceledException();
        // One that doesn't tell its number is still the one that goes by this id.
        computer.Agent = computer.SerialNumber == 0 ? agents.GetModelByDeviceId(computer.Device.DeviceId) : agents.GetBySerialNumber(computer.SerialNumber);
        if (computer.Agent is not null)
        {
            agents.GiveDeviceId(computer.Agent, computer.Device.DeviceId);
            return new StoredDCResponse { Success = true };
        }

        var response = await computers.StoreDiveComputer(session, computer.Device, computer.SerialNumber, computer.FirmwareId);
        if (!response.Success) return response;
        computer.Agent = agents.GetBySerialNumber(computer.SerialNumber) ?? throw new OperationCanceledException();
        ConnectionUtil.ConfigureBluetoothMode(computer.Agent);
        await settings.AddOrUpdate(session, computer.SerialNumber, computer.Agent.CustomDiveComputer);
        computer.IsNew = true;
        return response;
    }

    /// <summary>What is to be done with every dive computer, before anything that the diver asks for.</summary>
    public void Begin(ConnectedDiveComputer computer)
    {
        var (agent, device) = (computer.Agent!, computer.Device);
        if (!computer.IsNew) agent.DCCommandQ.AddToQueue(CommandEvent.STORE_DC, () => StoreAgain(agent, computer), cannotSkip: true);
        agent.DCCommandQ.AddToQueue(CommandEvent.DC_CONFIG, () => ConnectionUtil.ConfigureDiveComputerAsync(device, agent), cannotSkip: true);
        if (DCAgentUtil.IsFullQuickConnctSupport(agent) && device.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetManifestAsync)))
            agent.DCCommandQ.AddToQueue(CommandEvent.FINALIZE_CONNECTION, () => AutoDownload(agent), cannotSkip: true);
        agent.BluetoothObserver.SetDetectionState(DiveComputerState.Connected);
        if (computer.IsNew) NoteStored(agent, BluetoothEvents.BT_FirstConnect);
    }

    public void End(ConnectedDiveComputer computer)
    {
        // It may have been connected anew before the former link was given up.
        if (computer.Agent is not { } agent || agent.ConnectedDevice != computer.Device) return;
        agent.Reset();
        agent.CachedLinkedDevice.LastSeen = MachinePorts.Clock.GetUtcNow().LocalDateTime;
        // The diver may just have forgotten it.
        if (!computers.IsNewComputer(agent.SerialNumber)) _ = computers.SaveCachedLinkedDevice(agent.Session, agent.CachedLinkedDevice);
    }

    /// <summary>What is known of its firmware is true from now on.</summary>
    private void NoteStored(DCDeviceAgent agent, BluetoothEvents connection)
    {
        MachinePorts.Usage.RegisterBluetoothEvent(connection, agent.CachedLinkedDevice.ForUsage, agent.ManifestCache.Count);
        FirmwareUpdateCheck(agent);
    }

    /// <summary>Its firmware may be another one since the last time.</summary>
    private async Task StoreAgain(DCDeviceAgent agent, ConnectedDiveComputer computer)
    {
        IDeviceResponse response;
        try
        {
            response = await computers.StoreDiveComputer(agent.Session, computer.Device, agent.SerialNumber, computer.FirmwareId);
        }
        catch (Exception ex) when (ex is not OperationCanceledException)
        {
            LogManager.Trace($"The dive computer was not stored: {ex}", LogManager.LOGLEVEL.ERROR);
            response = new StoredDCResponse { ErrorCode = LinkStatusCode.CONNECT_ERROR, ErrorMessage = ex.Message, Exception = ex };
        }

        agent.ConnectionRelay.ReportDiveComputerResponse(response);
        if (response.Success)
        {
            NoteStored(agent, BluetoothEvents.BT_Connected);
            return;
        }

        agent.DCCommandQ.Clear();
        agent.HasReadList = false;
        if (!computer.IsAutomatic && ResponseHandler.GetErrorPopup(response) is { } tellDiver) _ = tellDiver();
    }
}
