#pragma warning disable CS0067, CS9113 // Signatures first, for those who build on them.
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// Speaks with one older dive computer: finds out who it is, sets its clock, and fetches its dives into the log book. What
/// is asked of it waits until it has answered what was asked before.
/// </summary>
/// <remarks>For the main thread. There is one, which works with the connector of the window that was opened last.</remarks>
public sealed class CommandManager(ILocalCache localCache, ProfileController profileController) : ICommandManager, IAsyncDisposable
{
    /// <summary>Bluetooth could not be started.</summary>
    public event Action? OnFailedInitialization;

    /// <summary>The dive computer is known and its clock set: now it can be asked for more.</summary>
    public event Action<DiveComputer>? OnConnectionFinalized;

    /// <summary>Its list of dives, the newest first. Dives or diagnostics can be chosen from it for <see cref="DownloadAllDiveLogs"/>.</summary>
    public event Action<IReadOnlyList<ManifestRecord>>? OnManifestDownloadComplete;

    /// <summary>
    /// Comes once for each download, however it ends, and for a list of dives that could not be read. After a lost
    /// connection it comes before <see cref="OnDisconnect"/>.
    /// </summary>
    public event Action<DownloadEnd>? OnDivesDownloaded;

    /// <summary>The dive computer has taken its firmware or start-up picture.</summary>
    public event Action? OnFirmwareUpdated;

    /// <summary>Comes once for each connection, whoever ended it.</summary>
    public event Action? OnDisconnect;

    /// <summary>The one that is connected, or was last. Before the first it is a blank record.</summary>
    public DiveComputer CurrentDiveComputer { get; private set; } = new();

    public PairedDiveComputers PairedDiveComputers { get; } = new();

    public bool IsConnected { get; private set; }

    /// <summary>Firmware or a picture is on its way to the dive computer, which needs all of it: ask before anything ends the connection.</summary>
    public bool IsSendingFinalAction { get; private set; }

    /// <summary>For a window that opens. The former connector is disconnected and heard no more.</summary>
    public void UseConnector<T>(T connector)
        where T : IDiveComputerConnector, ITransferStateMachine
        => throw new NotImplementedException();

    /// <summary>Connects a dive computer that is known, or looks for any and connects it.</summary>
    public void InitializeBluetooth(DiveComputer? device) => throw new NotImplementedException();

    public void ConnectTo(string deviceId, CONNECTION_PROTOCOL protocol) => throw new NotImplementedException();

    /// <summary>Says farewell and closes the link. Ends when it is closed.</summary>
    public Task Disconnect() => throw new NotImplementedException();

    /// <summary>Sends a command when its turn comes. Ends with its completion, which has failed when the connection goes before.</summary>
    public Task<CommandCompleteEventArgs> SendCommand(ConnectorCommand command) => throw new NotImplementedException();

    public Task<CommandCompleteEventArgs> SendSystemTimestampToWdbi(DateTime time) => throw new NotImplementedException();

    /// <summary>Either line has room for <see cref="ConnectorCommand.STARTUP_LINE_LENGTH"/> characters.</summary>
    public Task<CommandCompleteEventArgs> StartUpdateStartUpTextFlow(string line1, string line2) => throw new NotImplementedException();

    /// <summary>Its response tells what kind of picture the dive computer takes.</summary>
    public Task<CommandCompleteEventArgs> CheckIfUpdateImageSupported() => throw new NotImplementedException();

    /// <summary>Sends the start-up picture that was prepared.</summary>
    public Task<CommandCompleteEventArgs> DownloadImage() => throw new NotImplementedException();

    public Task<CommandCompleteEventArgs> RevertToDefaultImage() => throw new NotImplementedException();

    public Task<CommandCompleteEventArgs> EnableAi() => throw new NotImplementedException();

    /// <summary>Makes later transfers faster where the dive computer can.</summary>
    public Task<CommandCompleteEventArgs> CheckIfSpeedBoostIsSupported() => throw new NotImplementedException();

    /// <summary>Sends a firmware. <see cref="OnFirmwareUpdated"/> comes when the dive computer has taken it.</summary>
    public Task<CommandCompleteEventArgs> DownloadFirmware(string filePath) => throw new NotImplementedException();

    void ICommandManager.DownloadFirmware(string filePath) => _ = DownloadFirmware(filePath);

    /// <summary>
    /// Reads the list of dives, which <see cref="OnManifestDownloadComplete"/> brings. The oldest dive computers have none:
    /// they give all their dives at once.
    /// </summary>
    public void StartDiveLogFlow() => throw new NotImplementedException();

    /// <summary>Reads the list of dives anew, to choose diagnostics from.</summary>
    public void UploadDiagnosticsManifest() => throw new NotImplementedException();

    /// <summary>Fetches what the diver has chosen of the list that was read last: dives into the log book, diagnostics into files.</summary>
    public void DownloadAllDiveLogs(IEnumerable<ManifestRecord> records) => throw new NotImplementedException();

    /// <summary>Lets the dive computer go when the application ends.</summary>
    public ValueTask DisposeAsync() => throw new NotImplementedException();
}
