/*
 * Keeps the known dive computers as JSON records through StoredDiveComputerService and hands them
 * out as CachedLinkedDevice objects, parsed again at each call. StoreDiveComputer questions a
 * connected device step by step, then Store writes the result and raises the added or the updated
 * event. Lookups go through Read, which takes the connection id from the service's id table and
 * not from the JSON. SaveCachedLinkedDevice writes without raising an event, while
 * RemoveDiveComputer raises its own once the removal is done.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The dive computers that the diver has connected.</summary>
/// <remarks>For the main thread, on which its events come too.</remarks>
public sealed class StoredDiveComputerController(StoredDiveComputerService storedDiveComputerService, CustomDiveComputerService customDiveComputerService)
{
    /// <summary>A dive computer was connected for the first time.</summary>
    public event Action<CachedLinkedDevice>? OnStoredDiveComputerAdded;

    /// <summary>
    /// Raised by Store whenever the serial number already had a row, even if nothing about the
    /// computer differs.
    /// </summary>
    public event Action<CachedLinkedDevice>? OnStoredDiveComputerUpdated;

    /// <summary>Tells the serial number of the dive computer that was removed.</summary>
    public event Action<long>? OnStoredDiveComputerRemoved;

    /// <summary>Without those whose record cannot be read.</summary>
    public CachedLinkedDevice[] GetCachedLinkedDevices() => [.. storedDiveComputerService.GetAll().Select(Read).OfType<CachedLinkedDevice>()];

    /// <summary>
    /// Null when no computer holds this id now, and also when its record cannot be parsed.
    /// </summary>
    public CachedLinkedDevice? GetCachedDeviceByDeviceId(string deviceId) => Read(storedDiveComputerService.GetByConnectionId(deviceId));

    public CachedLinkedDevice? GetCachedDeviceBySerialNumber(long serialNumber) => Read(storedDiveComputerService.GetBySerialNumber(serialNumber));

    /// <summary>
    /// Null when no readable record exists.
    /// </summary>
    public CachedLinkedDevice? GetLastConnectedDiveComputer() => SortByLastSeen(GetCachedLinkedDevices()).FirstOrDefault();

    /// <summary>The latest first.</summary>
    public static CachedLinkedDevice[] SortByLastSeen(IEnumerable<CachedLinkedDevice> computers) => [.. computers.OrderByDescending(computer => computer.LastSeen)];

    /// <summary>
    /// Looks for the row without parsing it: a computer with an unreadable record isn't new, though
    /// GetCachedDeviceBySerialNumber gives null for it.
    /// </summary>
    public bool IsNewComputer(long serialNumber) => storedDiveComputerService.GetBySerialNumber(serialNumber) is null;

    /// <summary>Asks the dive computer who it is, and remembers it. Nothing is stored when it doesn't tell its firmware.</summary>
    public async Task<IDeviceResponse> StoreDiveComputer(AccountSession session, ConnectedOneTimeDevice device, uint serialNumber, string fwid)
    {
        var modelNumber = await GetModelNumberAsciiAsync(device);
        // Language 0 stays when the command isn't supported. A supported command that fails ends
        // the method with its response, before anything is written.
        var language = FirmwareLanguage.FromInt(0);
        if (device.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetCurrentFirmwareLanguageAsync)))
        {
            var response = await device.Communicator.GetCurrentFirmwareLanguageAsync();
            if (!response.Success) return response;
            language = FirmwareLanguage.FromInt(response.Data);
        }

        var version = await device.Communicator.GetCurrentFirmwareVersionStringAsync();
        if (!version.Success) return version;
        // "1.2 X" gives "1.2" for the version number and "X" for the type; without a space the
        // type is empty. Split returns at least one element, so words[0] exists even when Data is
        // null.
        var words = (version.Data ?? "").Split(' ');
        var computer = new CachedLinkedDevice
        {
            DeviceID = device.DeviceId,
            BroadcastName = device.BroadcastName,
            DeviceName = GetModelName(modelNumber, fwid, device.BroadcastName),
            FWID = fwid,
            FirmwareLanguage = language,
            FirmwareVersion = FirmwareVersionUtil.DCFirmwareVersionStringFormatToInt(words[0]),
            SerialNumber = serialNumber,
            ConnectionType = device.ConnectionType,
            OEM = await GetOemAsync(device),
            FirmwareType = words.ElementAtOrDefault(1) ?? "",
            ModelNumberAscii = modelNumber,
            LastSeen = MachinePorts.Clock.GetLocalNow().LocalDateTime,
        };
        await Store(session, computer);
        return new StoredDCResponse { Success = true };
    }

    /// <summary>Changes what is known of the dive computer.</summary>
    public Task SaveCachedLinkedDevice(AccountSession session, CachedLinkedDevice computer)
        => storedDiveComputerService.Upsert(session, computer, computer.DeviceID);

    /// <summary>Forgets the dive computer and its settings. Its dives stay.</summary>
    public async Task RemoveDiveComputer(AccountSession session, long serialNumber)
    {
        // The event waits for the removal, so listeners that look the computer up no longer find
        // it. If the removal throws, no event is raised.
        await storedDiveComputerService.Remove(session, serialNumber);
        OnStoredDiveComputerRemoved.Raise(serialNumber);
    }

    /// <summary>Empty when it has none.</summary>
    public static async Task<string> GetModelNumberAsciiAsync(ConnectedOneTimeDevice device)
    {
        // An unsupported command and a failed one both give an empty text, so a missing model
        // number doesn't keep StoreDiveComputer from going on.
        if (!device.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetModelNumberAsciiAsync))) return "";
        var response = await device.Communicator.GetModelNumberAsciiAsync();
        return response.Success ? response.Data ?? "" : "";
    }

    /// <summary>0 when it has none.</summary>
    public static async Task<int> GetOemAsync(ConnectedOneTimeDevice device)
    {
        if (!device.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetOemAsync))) return 0;
        var response = await device.Communicator.GetOemAsync();
        return response.Success ? response.Data : 0;
    }

    /// <summary>
    /// Tries the model number, then the FWID, then the broadcast name. A result equal to
    /// CorvaneDevice counts as no specific name and leads to the next source.
    /// </summary>
    private static string? GetModelName(string modelNumber, string fwid, string? broadcastName)
    {
        var name = DiveLogProductUtil.GetModelNameFromModelNumber(modelNumber);
        if (name == DiveComputersConstId.CorvaneDevice) name = FirmwareDataSupport.GetProductModelNameFromFWID(fwid);
        return name == DiveComputersConstId.CorvaneDevice ? broadcastName : name;
    }

    private async Task Store(AccountSession session, CachedLinkedDevice computer)
    {
        // Must be asked before Upsert creates the row; afterwards the answer would be false for
        // each computer and the added event would never come.
        var isNew = IsNewComputer(computer.SerialNumber);
        // Only a new computer gets default settings, so a known one keeps its own. As they are
        // written before the row, a failure here leaves the computer new for the next attempt.
        if (isNew) await customDiveComputerService.AddOrUpdate(session, computer.SerialNumber, new CustomDiveComputerModel());
        await storedDiveComputerService.Upsert(session, computer, computer.DeviceID);
        (isNew ? OnStoredDiveComputerAdded : OnStoredDiveComputerUpdated).Raise(computer);
    }

    /// <summary>An id may have gone over to another dive computer since.</summary>
    private CachedLinkedDevice? Read(StoredDiveComputer? row)
    {
        try
        {
            var computer = row?.JsonData?.FromJson<CachedLinkedDevice>();
            // If computer 1 was stored with id X and computer 2 is then connected by X, the JSON
            // of 1 still says X. The id table has given X to 2, so 1 gets null here.
            if (computer is not null) computer.DeviceID = storedDiveComputerService.GetConnectionId(row!.SerialNumber);
            return computer;
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"Unable to parse json cache linked device [{row!.JsonData}] \n{ex}", LogManager.LOGLEVEL.DEBUG);
            // Null makes GetCachedLinkedDevices drop this one record and still return the others.
            return null;
        }
    }
}
