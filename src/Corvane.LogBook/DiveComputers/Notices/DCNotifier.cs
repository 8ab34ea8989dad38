using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Tells what dive computers do while the diver does something else. Each has one notice about its connection, one for a
/// whole run of dives, and one for what went wrong last. Its firmware has its own, until some is sent.
/// </summary>
/// <remarks>For the main thread. It only listens.</remarks>
public sealed class DCNotifier
{
    private const string Connection = "CONNECTION";
    private const string Error = "ERROR";
    private const string Firmware = "FIRMWARE";

    private static readonly TimeSpan TimeToRead = TimeSpan.FromSeconds(7);

    /// <summary>What the diver reads when the dive computer has done it.</summary>
    private static readonly Dictionary<string, string> Outcomes = new()
    {
        [CommandEvent.UPLOAD_STARTUP_TEXT] = "dc_bt/restart_dc_to_see_changes",
        [CommandEvent.UPLOAD_STARTUP_IMAGE] = "dc_bt/restart_dc_to_see_changes",
        [CommandEvent.REVERT_STARTUP_IMAGE] = "dc_bt/restart_dc_to_see_changes",
        [CommandEvent.ENABLE_AI] = "dc_bt/ai_enabled_successfully",
    };

    private readonly IDiveComputerNotices _notices;
    private readonly DCAgentController _agents;
    private readonly DeviceConnectionController _connections;
    private readonly Action<DCDeviceAgent> _openPage;

    /// <summary>By dive computer and what they are about: a command's id, or one of the constants above.</summary>
    private readonly Dictionary<(DCDeviceAgent Agent, string Subject), IShownNotice> _notifications = [];

    /// <summary>The attempt that goes on now is not shown to the diver.</summary>
    private bool _isQuiet;

    /// <summary>The diver has read that the dive computer has to be paired again.</summary>
    private bool _wasForgotten;

    /// <param name="notices">Shows them.</param>
    /// <param name="agents">The known dive computers.</param>
    /// <param name="connections">Tells of connections.</param>
    /// <param name="computers">Tells who is connected.</param>
    /// <param name="openPage">Opens a dive computer's page.</param>
    public DCNotifier(
        IDiveComputerNotices notices,
        DCAgentController agents,
        DeviceConnectionController connections,
        StoredDiveComputerController computers,
        Action<DCDeviceAgent> openPage)
    {
        (_notices, _agents, _connections, _openPage) = (notices, agents, connections, openPage);
        connections.onStartConnection += OnConnectionHelperStart;
        computers.OnStoredDiveComputerUpdated += OnConnectionHelperConnected;
        computers.OnStoredDiveComputerAdded += OnConnectionHelperConnected;
        connections.onDisconnected += OnConnectionHelperDisconnected;
        connections.onFailedConnection += OnFailedConnection;
        agents.Changed += ReleaseRemoved;
    }

    private void OnConnectionHelperStart(string deviceId, int connectionType)
    {
        var agent = _agents.GetModelByDeviceId(deviceId);
        (_isQuiet, _wasForgotten) = (_connections.IsQuiet, agent?.AutoConnection.State == AutoConnectionState.Forgotten);
        if (!_isQuiet) TellOfConnection(agent, NameBelow("dc_bt/f_connecting_to_0"), seconds: 5);
    }

    private void OnConnectionHelperConnected(CachedLinkedDevice computer)
    {
        if (_agents.GetBySerialNumber(computer.SerialNumber) is not { } agent) return;
        TellOfConnection(agent, NameBelow("dc_bt/f_dc_connected_confirmation_title_0"), seconds: 4);
        if (agent.NotifInitialized) return;
        agent.NotifInitialized = true;
        agent.DCCommandQ.OnStartCommand += command => DiveComputerCommandNotifOnStart(agent, command);
        agent.DCCommandQ.OnCommandComplete += command => DiveComputerCommandNotifEnd(agent, command);
        agent.DCCommandQ.OnCommandCountChanged += () => UpdateDiveLogCounts(agent);
        agent.ConnectionRelay.OnDCTransferProgress += (current, total, fraction) => ShowProgress(agent, current, total, fraction);
        agent.ConnectionRelay.OnReportDiveComputerResponse += response => TellOutcome(agent, response);
        agent.ConnectionRelay.FailureChanged += () => ReleaseForgotten(agent);
        agent.ConnectionRelay.OnNewFirmware += version => LeadToPage(agent, Firmware, LocalizeHelper.Format("dc_bt/f_update_firmware_with_new_version_0", version));
    }

    private void OnConnectionHelperDisconnected(ConnectedOneTimeDevice device, DisconnectResult reason)
        => TellOfConnection(_agents.GetModelByDeviceId(device.DeviceId), LocalizeHelper.Get("dc_bt/dc_disconnected") + "\n{0}", seconds: 5);

    private void OnFailedConnection(ConnectToDiveComputerResult result)
    {
        if (_agents.GetModelByDeviceId(result.DeviceId) is not { } agent) return;
        // It is no longer being connected, whether there is more to say or not.
        if (!_isQuiet) Release(agent, Connection);
        // That this machine has no Bluetooth isn't told for each dive computer.
        if (result.HasNoBluetooth || (_isQuiet && _wasForgotten)) return;
        if (result.ErrorCode == LinkStatusCode.PAIR_LOST) LeadToPage(agent, Connection, LocalizeHelper.Get("dc_bt/auto_connect_needs_pin_notice"));
        else if (!_isQuiet) NotiError(agent, Connection, result);
    }

    private void DiveComputerCommandNotifOnStart(DCDeviceAgent agent, ICommand command)
    {
        switch (command.SubjectId)
        {
            case CommandEvent.DOWNLOAD_LOG or CommandEvent.DOWNLOAD_DIAG_LOG:
                if (_notifications.ContainsKey((agent, command.SubjectId))) break;
                Show(agent, command.SubjectId, new("dc_bt/download_dives", ModelOf(agent)) { Kind = ToastKind.Active, Value = RemainingDives(agent, command.SubjectId) });
                break;
            case CommandEvent.UPLOAD_FIRMWARE or CommandEvent.UPLOAD_STARTUP_IMAGE:
                if (command.SubjectId == CommandEvent.UPLOAD_FIRMWARE) Release(agent, Firmware);
                Show(agent, command.SubjectId, new(CommandEvent.CommandDisplayStrings[command.SubjectId], ModelOf(agent)) { Kind = ToastKind.Active });
                break;
        }
    }

    private void DiveComputerCommandNotifEnd(DCDeviceAgent agent, ICommand command)
    {
        switch (command.SubjectId)
        {
            case CommandEvent.UPLOAD_FIRMWARE or CommandEvent.UPLOAD_STARTUP_IMAGE:
                Release(agent, command.SubjectId);
                break;
            // More dives may have been asked for meanwhile.
            case CommandEvent.DOWNLOAD_LOGS_COMPLETE when agent.DCCommandQ.GetNumCommandsWithId(CommandEvent.DOWNLOAD_LOG) == 0:
            case CommandEvent.DOWNLOAD_DIAG_LOGS_COMPLETE when agent.DCCommandQ.GetNumCommandsWithId(CommandEvent.DOWNLOAD_DIAG_LOG) == 0:
                // Of a run that left dives out the notice of the failure tells, and nothing says beside it that all is well.
                if (!_notifications.ContainsKey((agent, Error)))
                    _notices.Show(new(CommandEvent.CommandDisplayStrings[command.SubjectId], ModelOf(agent)) { Duration = TimeToRead });
                break;
        }
    }

    /// <summary>Counts down the dives that are still to come. With the last the notice goes, however the run has ended.</summary>
    private void UpdateDiveLogCounts(DCDeviceAgent agent)
    {
        foreach (var id in new[] { CommandEvent.DOWNLOAD_LOG, CommandEvent.DOWNLOAD_DIAG_LOG })
        {
            if (agent.DCCommandQ.GetNumCommandsWithId(id) == 0) Release(agent, id);
            else if (_notifications.TryGetValue((agent, id), out var notice)) notice.SetValue(RemainingDives(agent, id));
        }
    }

    private void ShowProgress(DCDeviceAgent agent, int current, int total, float fraction)
    {
        // The end of a dive may be told when the next one has begun.
        if (current < total && agent.DCCommandQ.CurrentCommand() is { } command && _notifications.TryGetValue((agent, command.SubjectId), out var notice))
            notice.SetProgress(current, total, agent.DCCommandQ.GetProgress(fraction));
    }

    private void TellOutcome(DCDeviceAgent agent, IDeviceResponse response)
    {
        if (!response.Success) NotiError(agent, response is UploadFirmwareResult ? Firmware : Error, response);
        else if (agent.DCCommandQ.CurrentCommand() is { } command && Outcomes.TryGetValue(command.SubjectId, out var text))
            _notices.Show(new(DisplayText.EscapeName(agent.CustomOrDefaultName), ModelOf(agent)) { Value = LocalizeHelper.Get(text), Duration = TimeToRead });
    }

    /// <summary>
    /// A click opens the dialog with all that is known. What the diver has cancelled is no error, and neither is the end of
    /// their account, but for firmware: the dive computer doesn't have all of it.
    /// </summary>
    private void NotiError(DCDeviceAgent agent, string subject, IDeviceResponse response)
    {
        if (agent.Session.Cancellation.IsCancellationRequested && response is not UploadFirmwareResult) return;
        if (ResponseHandler.GetErrorPopup(response) is not { } popup) return;
        LogManager.Trace($"{response.ErrorMessage}\n{response.Exception}", LogManager.LOGLEVEL.ERROR);
        var title = response is UploadFirmwareResult ? "dc_bt/firmware_transfer_fail_title" : DisplayText.EscapeName(agent.CustomOrDefaultName);
        Show(agent, subject, new(title, ModelOf(agent))
        {
            Value = DisplayText.Escape(ResponseHandler.GetShortMessage(response)),
            Kind = ToastKind.Error,
            OnClick = () => _ = popup(),
        });
    }

    /// <summary>Something that only the diver can do, when they like to.</summary>
    private void LeadToPage(DCDeviceAgent agent, string subject, string text) => Show(agent, subject, new(DisplayText.EscapeName(agent.CustomOrDefaultName), ModelOf(agent))
    {
        Value = text,
        OnClick = () => _openPage(agent),
    });

    /// <summary>One that isn't known yet is spoken of by a dialog.</summary>
    private void TellOfConnection(DCDeviceAgent? agent, string format, int seconds)
    {
        if (agent is null) return;
        var text = format.EFormat(DisplayText.EscapeName(agent.CustomOrDefaultName));
        Show(agent, Connection, new(text, ModelOf(agent)) { Duration = TimeSpan.FromSeconds(seconds) });
    }

    private void Show(DCDeviceAgent agent, string subject, DiveComputerNotice notice)
    {
        Release(agent, subject);
        _notifications[(agent, subject)] = _notices.Show(notice);
    }

    /// <summary>Another failure brings its own notice.</summary>
    private void ReleaseForgotten(DCDeviceAgent agent)
    {
        if (agent.ConnectionRelay.LastFailure is null or UploadFirmwareResult) Release(agent, Error);
    }

    /// <summary>
    /// The diver has removed the dive computer, or its account was closed. Firmware goes on then and is still told of, and the
    /// notices of other transfers end with them.
    /// </summary>
    private void ReleaseRemoved()
    {
        foreach (var agent in _notifications.Keys.Select(key => key.Agent).Except(_agents.GetAgentList()).ToList())
        {
            Release(agent, Connection);
            Release(agent, Error);
            if (!agent.Session.Cancellation.IsCancellationRequested) Release(agent, Firmware);
        }
    }

    private void Release(DCDeviceAgent agent, string subject)
    {
        if (_notifications.Remove((agent, subject), out var notice)) notice.Release();
    }

    private static string NameBelow(string term) => LocalizeHelper.Get(term).Replace("{0}", "\n{0}", StringComparison.Ordinal);

    private static string? ModelOf(DCDeviceAgent agent) => agent.CachedLinkedDevice.DeviceName;

    private static string RemainingDives(DCDeviceAgent agent, string commandId) => $"{LocalizeHelper.Get("common/remaining")}: {agent.DCCommandQ.GetNumCommandsWithId(commandId)}";
}
