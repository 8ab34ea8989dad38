using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What a diver changes on a dive computer, and what the application is to do with it by itself.</summary>
/// <remarks>
/// For the main thread. Whatever is said to the dive computer takes its turn in its queue; the answer goes to its relay and
/// to the caller, who gets none when it was never said.
/// </remarks>
public static class DiveComputerCustomize
{
    public static bool IsStartupImageAvailable(DCDeviceAgent? agent) => Supports(agent, nameof(IDeviceCommunicator.SendStartupImageAsync));

    public static bool IsStartupTextAvailable(DCDeviceAgent? agent) => Supports(agent, nameof(IDeviceCommunicator.SendUpdateStartupTextAsync));

    public static bool IsSendEnableAIAvailable(DCDeviceAgent? agent) => Supports(agent, nameof(IDeviceCommunicator.SendEnableAiAsync));

    /// <summary>Shows the text when the dive computer is turned on. It is remembered, whether the dive computer took it or not.</summary>
    public static Task<DeviceResponse<bool>?> WriteStartupText(string lineOne, string lineTwo, DCDeviceAgent agent, CustomDiveComputerService service)
        => agent.Tell(CommandEvent.UPLOAD_STARTUP_TEXT, async communicator =>
        {
            var response = await communicator.SendUpdateStartupTextAsync(lineOne, lineTwo);
            agent.CustomDiveComputer.StartupText = $"{lineOne}\n{lineTwo}";
            await Store(agent, service);
            return response;
        });

    public static Task<DeviceResponse<bool>?> RevertStartupImage(DCDeviceAgent agent)
        => agent.Tell(CommandEvent.REVERT_STARTUP_IMAGE, async communicator => await communicator.SendRevertStartupImageAsync());

    public static Task<DeviceResponse<bool>?> SetEnableAiAvailable(DCDeviceAgent agent)
        => agent.Tell(CommandEvent.ENABLE_AI, async communicator => await communicator.SendEnableAiAsync());

    public static Task<DeviceResponse<bool>?> DisableAi(DCDeviceAgent agent)
        => agent.Tell(CommandEvent.DISABLE_AI, async communicator => await communicator.SendDisableAiAsync());

    /// <summary>Sends a picture when everything else is done: the dive computer hangs up after it.</summary>
    /// <param name="agent">Takes it.</param>
    /// <param name="picture">As in a picture file, in the size in which it is to be sent.</param>
    public static Task<DeviceResponse<bool>?> QueueSendStartupImage(DCDeviceAgent agent, byte[] picture)
        => agent.Tell(CommandEvent.UPLOAD_STARTUP_IMAGE, async communicator =>
        {
            var image = await Task.Run(() => DiveComputerImageProcessor.GetUpdateImageFromTexture(picture));
            if (image is null) return AgentCommand.Failure<DeviceResponse<bool>>("widgets/picture_unreadable");
            // What came behind this can no longer be said.
            agent.DCCommandQ.Clear();
            return await communicator.SendStartupImageAsync(image);
        });

    /// <summary>Without a name, the dive computer goes by its model's.</summary>
    public static Task DiveComputerNameChange(string newName, DCDeviceAgent agent, CustomDiveComputerService service)
    {
        agent.CustomDiveComputer.CustomerComputerName = newName;
        return Store(agent, service);
    }

    /// <param name="newState">0 or 1.</param>
    /// <inheritdoc cref="DiveComputerNameChange"/>
    public static Task AutoConnectStatusChange(int newState, DCDeviceAgent agent, CustomDiveComputerService service)
    {
        agent.CustomDiveComputer.AutoConnect = newState;
        return Store(agent, service);
    }

    public static Task AutoDownloadStatusChange(int newState, DCDeviceAgent agent, CustomDiveComputerService service)
    {
        agent.CustomDiveComputer.AutoDownload = newState;
        return Store(agent, service);
    }

    public static Task BackgroundDownloadStatusChange(int newState, DCDeviceAgent agent, CustomDiveComputerService service)
    {
        agent.CustomDiveComputer.BackgroundDownloadEnabled = newState;
        if (newState == 0) BackgroundLogDownloader.RemoveDiveComputer(agent.DeviceId);
        return Store(agent, service);
    }

    /// <summary>To be called when the diver has changed whether the dive computer is connected by itself.</summary>
    public static void UpdateAutoConnectSubscription(DCDeviceAgent agent, BluetoothPersistentDeviceDiscover discovered)
    {
        if (agent.CustomDiveComputer.AutoConnect != 0) discovered.SubscribeAutoConnectForDeviceId(agent.DeviceId);
        else discovered.UnsubscribeAutoConnectForDeviceId(agent.DeviceId);
    }

    private static Task Store(DCDeviceAgent agent, CustomDiveComputerService service) => service.AddOrUpdate(agent.Session, agent.SerialNumber, agent.CustomDiveComputer);

    private static bool Supports(DCDeviceAgent? agent, string command) => agent?.ConnectedDevice?.Communicator.SupportsCommand(command) ?? false;
}
