namespace Corvane.DeviceProtocol;

/// <summary>Carries out what older dive computers are asked. All its events come on the main thread.</summary>
public interface IDiveComputerTransport
{
    /// <summary>Comes once for each command but a device list that succeeds, which ends with <see cref="DeviceListReceived"/>.</summary>
    event Action<CommandCompleteEventArgs>? CommandComplete;
    event Action<LinkStatusInfoEventArgs>? LinkStatusInfo;
    event Action<LinkStatusErrorEventArgs>? LinkStatusError;
    event Action<LegacyTransferProgress>? TransferProgress;
    event Action<DiveComputer>? DeviceListReceived;
    event Action? OnBuildingManifest;
    event Action<DiveLogDownloadedEventArgs>? OnDiveLogDownloadComplete;
    event Action? OnDiveLogsDownloadComplete;
    event Action? OnFirmwareUploadComplete;

    /// <summary>The devices that the last device list has found on the bus.</summary>
    IReadOnlyList<LoopbusDeviceVO> GetDeviceList { get; }

    /// <summary>What the end of an upload means. A command keeps what this was when it was sent.</summary>
    ConnectorTransferState TransportStateState { get; set; }

    /// <summary>The uploads that still wait for <see cref="BeginUploadCommandQueue"/>, or for the one before.</summary>
    List<ConnectorCommand> CommandQueueCommands { get; }

    /// <summary>Returns at once. A command waits for the end of the one before, only the farewell doesn't.</summary>
    void SendCommand(ConnectorCommand command);

    /// <summary>An upload of the queue that fails is told by <see cref="CommandComplete"/> and is no error of the link: the next one follows.</summary>
    void BeginUploadCommandQueue();

    /// <summary>Ends when all that was asked until now has been answered, or can't be any more.</summary>
    Task Settle();
}
