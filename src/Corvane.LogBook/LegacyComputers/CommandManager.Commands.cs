using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <content>What the diver changes on a dive computer. Each ends as <see cref="SendCommand"/> does.</content>
public sealed partial class CommandManager
{
    private const string FirmwareAddress = "8000000";

    /// <param name="time">What the diver's clock shows.</param>
    public Task<CommandCompleteEventArgs> SendSystemTimestampToWdbi(DateTime time) => SendCommand(ConnectorCommand.SetTime(time, ConnectorCommand.GATEWAY_DEVICE_ID));

    /// <summary>Either line has room for <see cref="ConnectorCommand.STARTUP_LINE_LENGTH"/> characters.</summary>
    public Task<CommandCompleteEventArgs> StartUpdateStartUpTextFlow(string line1, string line2)
        => SendCommand(ConnectorCommand.UpdateStartupText(line1, line2, ConnectorCommand.GATEWAY_DEVICE_ID));

    /// <summary>Its response tells what kind of picture the dive computer takes.</summary>
    public Task<CommandCompleteEventArgs> CheckIfUpdateImageSupported() => SendCommand(ConnectorCommand.CheckStartupImageSupported(ConnectorCommand.GATEWAY_DEVICE_ID));

    /// <summary>Sends the start-up picture that was prepared.</summary>
    public Task<CommandCompleteEventArgs> DownloadImage()
        => SendCommand(ConnectorCommand.UpdateStartupImage(DiveComputerImageProcessor.IMAGE_DATA_PATH, ConnectorCommand.GATEWAY_DEVICE_ID));

    public Task<CommandCompleteEventArgs> RevertToDefaultImage() => SendCommand(ConnectorCommand.RevertStartupImage(ConnectorCommand.GATEWAY_DEVICE_ID));

    public Task<CommandCompleteEventArgs> EnableAi() => SendCommand(ConnectorCommand.EnableAi(ConnectorCommand.GATEWAY_DEVICE_ID));

    /// <summary>Makes later transfers faster where the dive computer can.</summary>
    public Task<CommandCompleteEventArgs> CheckIfSpeedBoostIsSupported() => SendCommand(ConnectorCommand.CheckSpeedBoostSupported(ConnectorCommand.GATEWAY_DEVICE_ID));

    /// <summary>Sends a firmware. <see cref="OnFirmwareUpdated"/> comes when the dive computer has taken it.</summary>
    public Task<CommandCompleteEventArgs> DownloadFirmware(string filePath) => SendCommand(ConnectorCommand.Download(FirmwareAddress, filePath, CurrentDiveComputer.Id));

    void ICommandManager.DownloadFirmware(string filePath) => _ = DownloadFirmware(filePath);
}
