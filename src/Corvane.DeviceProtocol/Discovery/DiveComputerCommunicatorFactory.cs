using static Corvane.DeviceProtocol.SupportedCommandsByDC;

namespace Corvane.DeviceProtocol;

/// <summary>Finds out which model is at the other end of a new link, and speaks with it as that model needs.</summary>
public static class DiveComputerCommunicatorFactory
{
    private const int DiveComputerAddress = 1;
    private const int FirmwareIdReads = 4;

    /// <summary>Looks up a model's firmware data; set once that data has been read.</summary>
    public static Func<string, FirmwareDataInfo?> RetrieveFirmwareDataFromModelName { get; set; } = _ => new FirmwareDataInfo();

    /// <summary>Each is one of <see cref="ConnectionProtocols"/>.</summary>
    public static IReadOnlyList<int> SupportedProtocols { get; } = [ConnectionProtocols.DCCP1, ConnectionProtocols.DCCP2];

    /// <summary>Works on the main thread, whoever calls.</summary>
    /// <exception cref="TimeoutException">The dive computer doesn't answer.</exception>
    public static async Task<IDeviceCommunicator> Construct(string? broadcastName, IDeviceDataLink deviceConnection)
    {
        IDeviceCommunicator? communicator = null;
        await EventProcessor.instance.Run(async () =>
        {
            await MachinePorts.MainLoop.NextFrame();
            communicator = await Identify(broadcastName, deviceConnection);
        });
        return communicator!;
    }

    /// <summary>The commands that a model knows, named as in <see cref="IDeviceCommunicator"/>.</summary>
    public static IReadOnlyList<string> GetSupportedCommands(string modelProduct) => GetTraits(modelProduct, firmwareVersion: 0).Commands;

    internal static LoopbusCommunicator CreateDeviceCommunicator(string modelProduct, IDeviceDataLink deviceConnection, int firmwareVersion)
    {
        var (commands, setTimeStyle) = GetTraits(modelProduct, firmwareVersion);
        return new(deviceConnection, commands, setTimeStyle, DiveComputerAddress);
    }

    private static (IReadOnlyList<string> Commands, SetTimeStyle SetTimeStyle) GetTraits(string modelProduct, int firmwareVersion)
    {
        var byFirmware = firmwareVersion switch
        {
            >= 7 => SetTimeStyle.HessikV7,
            6 => SetTimeStyle.HessikV6,
            _ => SetTimeStyle.NoTimezone,
        };
        return modelProduct switch
        {
            "Varrow" => (VarrowSupportedCommandsList, SetTimeStyle.NoTimezone),
            "Varrow AI" => (VarrowAISupportedCommandsList, SetTimeStyle.NoTimezone),
            "Varrow 2" => (Varrow2SupportedCommandsList, SetTimeStyle.NoTimezone),
            "Varrow 3" => (Varrow3SupportedCommandsList, byFirmware),
            "Quillet" => (QuilletSupportedCommandsList, SetTimeStyle.NoTimezone),
            "Quillet 2" => (Quillet2SupportedCommandsList, SetTimeStyle.NoTimezone),
            "Quillet 3" => (Quillet3SupportedCommandsList, SetTimeStyle.NoTimezone),
            "OVIK" => (OVIKSupportedCommandsList, SetTimeStyle.NoTimezone),
            "OVIK 2" => (OVIK2SupportedCommandsList, SetTimeStyle.NoTimezone),
            "Talvin" or "Talvin TX" => (TalvinSupportedCommandsList, SetTimeStyle.NoTimezone),
            "Hessik" => (HessikSupportedCommandsList, byFirmware),
            "Lorrin" => (LorrinSupportedCommandsList, byFirmware),
            "Brennic" => (BrennicSupportedCommandsList, SetTimeStyle.NotSupported),
            _ => (FullCommandList, SetTimeStyle.NotSupported),
        };
    }

    private static async Task<IDeviceCommunicator> Identify(string? broadcastName, IDeviceDataLink link)
    {
        using var provisional = new LoopbusCommunicator(link, FullCommandList, SetTimeStyle.NoTimezone, DiveComputerAddress);
        // Several models call themselves "Varrow".
        var model = string.IsNullOrEmpty(broadcastName) || broadcastName == "Varrow" ? await GetModelNameByFirmwareId(provisional) : broadcastName;
        var version = (await provisional.GetCurrentFirmwareVersionAsync()).Data;
        return CreateDeviceCommunicator(model, RequiresKeepAliveByModelName(model, version) ? new DataLinkKeepAlive(link) : link, version);
    }

    private static bool RequiresKeepAliveByModelName(string modelName, int firmwareVersion)
        => RetrieveFirmwareDataFromModelName(modelName) is { FWVerSupportsKeepAliveLT: > 0 and var since } && firmwareVersion < since;

    private static async Task<string> GetModelNameByFirmwareId(LoopbusCommunicator communicator)
    {
        // A dive computer needs a moment after the connection.
        await Pause();
        var id = await communicator.GetFWIDCodeAsync();
        for (var reads = 1; !id.Success && reads < FirmwareIdReads; reads++)
        {
            id = await communicator.GetFWIDCodeAsync();
            await Pause();
        }

        if (id.Success)
        {
            LogManager.Trace("FWIDCode successfully retrieved!: " + id.Data, LogManager.LOGLEVEL.DEBUG);
            return LoopbusDeviceVOExtensions.GetModelNameFromFWID(id.Data!);
        }

        LogManager.Trace("FWIDCode not successfully retrieved: " + id.ErrorMessage, LogManager.LOGLEVEL.WARNING);
        return id.ErrorCode == DeviceResponseCodes.TIMED_OUT
            ? throw new TimeoutException("Could not communicate with dive computer over Loopbus :(")
            : LoopbusDeviceVOExtensions.GetModelNameFromFWID("02-02");
    }

    private static Task Pause() => MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(1));
}
