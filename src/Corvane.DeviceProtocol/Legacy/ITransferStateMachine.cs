namespace Corvane.DeviceProtocol;

/// <summary>A connector that also fetches lists and dives from an older dive computer, file by file. All its events come on the main thread.</summary>
public interface ITransferStateMachine : IDiveComputerConnector
{
    /// <summary>A page of the list of dives has been written to its file.</summary>
    event Action? OnBuildingManifest;

    /// <summary>Comes once for each queue, whatever became of its commands.</summary>
    event Action? OnDiveLogsDownloadComplete;

    event Action<DiveLogDownloadedEventArgs>? OnDiveLogDownloadComplete;
    event Action<DiveComputer>? OnDeviceListReceived;
    event Action? OnFirmwareUploadComplete;

    /// <summary>What the next upload is for, and so what its end means.</summary>
    ConnectorTransferState State { get; set; }

    void QueueCommand(ConnectorCommand command);

    void BeginUploadCommandQueue();
}

public enum ConnectorTransferState
{
    Default,
    BuildManifest,
    ManifestTransfer,
    DiagnosticsManifestTransfer,
    DiveLogTransfer,
    LegacyLogTransfer,
    DiagnosticLogTransfer,
}
