/*
 * Identifies the dive computer behind a link and builds the communicator for it. Construct moves
 * the work to the main thread, where Identify talks through a provisional communicator to learn
 * the model, if the broadcast name doesn't tell it, and then the firmware version. Both decide
 * which commands and clock style CreateDeviceCommunicator chooses, and whether the link is wrapped
 * to be kept alive.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Finds out which model is at the other end of a new link, and speaks with it as that model needs.</summary>
public static class DiveComputerCommunicatorFactory
{
    private const int DiveComputerAddress = 1;
    /// <summary>
    /// Counts all reads, the first included.
    /// </summary>
    private const int FirmwareIdReads = 4;

    /// <summary>Each is one of <see cref="ConnectionProtocols"/>.</summary>
    public static IReadOnlyList<int> SupportedProtocols { get; } = [ConnectionProtocols.DCCP1, ConnectionProtocols.DCCP2];

    /// <summary>Works on the main thread, whoever calls.</summary>
    /// <exception cref="TimeoutException">The dive computer doesn't answer.</exception>
    public static async Task<IDeviceCommunicator> Construct(string? broadcastName, IDeviceDataLink deviceConnection)
    {
        // Carries the result out of the delegate below; it is set once Identify has finished
        // without an exception.
        IDeviceCommunicator? communicator = null;
        await EventProcessor.instance.Run(async () =>
        {
            await MachinePorts.MainLoop.NextFrame();
            communicator = await Identify(broadcastName, deviceConnection);
        });
        return communicator!;
    }

    internal static LoopbusCommunicator CreateDeviceCommunicator(string modelProduct, IDeviceDataLink deviceConnection, int firmwareVersion)
    {
        var model = DiveComputerModels.Get(modelProduct);
        // One that is newer than this program can still be read.
        if (model is null or { Name: DiveComputersConstId.CorvaneDevice })
            LogManager.Trace($"\"{modelProduct}\" is no known model. It is taken to know all commands.", LogManager.LOGLEVEL.WARNING);
        // Firmware matters only for models listed with HessikV7: version 7 keeps it, 6 gets
        // HessikV6 and 5 gets NoTimezone. Other models keep their listed style, and an unknown
        // model or one without a style gets NotSupported.
        var clock = (model?.Clock, firmwareVersion) switch
        {
            (SetTimeStyle.HessikV7, 6) => SetTimeStyle.HessikV6,
            (SetTimeStyle.HessikV7, < 6) => SetTimeStyle.NoTimezone,
            var (newest, _) => newest ?? SetTimeStyle.NotSupported,
        };
        return new(deviceConnection, model?.Commands ?? SupportedCommandsByDC.FullCommandList, clock, DiveComputerAddress);
    }

    private static async Task<IDeviceCommunicator> Identify(string? broadcastName, IDeviceDataLink link)
    {
        // Serves only to identify, as the right commands and clock style depend on the answers. It
        // is disposed on return, while the link goes on into the final communicator.
        using var provisional = new LoopbusCommunicator(link, SupportedCommandsByDC.FullCommandList, SetTimeStyle.NoTimezone, DiveComputerAddress);
        // Several models call themselves "Varrow".
        var model = string.IsNullOrEmpty(broadcastName) || broadcastName == "Varrow" ? await GetModelNameByFirmwareId(provisional) : broadcastName;
        var version = (await provisional.GetCurrentFirmwareVersionAsync()).Data;
        return CreateDeviceCommunicator(model, RequiresKeepAliveByModelName(model, version) ? new DataLinkKeepAlive(link) : link, version);
    }

    /// <summary>
    /// No firmware data, or a threshold of 0 or less, means no keep-alive. With a threshold of 20,
    /// version 19 needs it and version 20 doesn't.
    /// </summary>
    private static bool RequiresKeepAliveByModelName(string modelName, int firmwareVersion)
        => FirmwareDataSupport.GetDataByModelName(modelName) is { FWVerSupportsKeepAliveLT: > 0 and var since } && firmwareVersion < since;

    private static async Task<string> GetModelNameByFirmwareId(LoopbusCommunicator communicator)
    {
        // A dive computer needs a moment after the connection.
        await Pause();
        var id = await communicator.GetFWIDCodeAsync();
        // Starts at 1 because one read is already done, so at most three follow. The second comes
        // without a pause; each repeat is followed by one, even when it succeeds. If all fail, the
        // pauses alone take 4 seconds.
        for (var reads = 1; !id.Success && reads < FirmwareIdReads; reads++)
        {
            id = await communicator.GetFWIDCodeAsync();
            await Pause();
        }

        if (id.Success)
        {
            LogManager.Trace("FWIDCode successfully retrieved!: " + id.Data, LogManager.LOGLEVEL.DEBUG);
            return FirmwareDataSupport.GetProductModelNameFromFWID(id.Data);
        }

        LogManager.Trace("FWIDCode not successfully retrieved: " + id.ErrorMessage, LogManager.LOGLEVEL.WARNING);
        // Only a time-out gives up, with the exception type that ConnectToDevice turns into its
        // time-out message. After any other error the connection goes on under the model name that
        // "02-02" maps to.
        return id.ErrorCode == DeviceResponseCodes.TIMED_OUT
            ? throw new TimeoutException("Could not communicate with dive computer over Loopbus :(")
            : FirmwareDataSupport.GetProductModelNameFromFWID("02-02");
    }

    private static Task Pause() => MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(1));
}
