using Corvane.DeviceProtocol;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What the diver chose for the dive computers of the open log book.</summary>
public sealed class CustomDiveComputerService
{
    public const uint CURRENT_CUSTOM_COMPUTER_VERSION = 2;

    private readonly KnownDiveComputerTables _tables;

    internal CustomDiveComputerService(KnownDiveComputerTables tables) => _tables = tables;

    /// <summary>Comes at once, before the settings are in the file.</summary>
    public event Action<CustomDiveComputerModel>? onAddOrUpdate;

    /// <summary>None when the computer has no settings, or they cannot be read.</summary>
    public CustomDiveComputerModel? GetBySerialNumber(long serialNumber)
        => _tables.Rows.Settings.GetValueOrDefault(serialNumber) is { } row ? Data(row) : null;

    public CustomDiveComputerModel? GetByConnectionId(string connectionId)
        => _tables.Rows.SerialNumberOf(connectionId) is { } serialNumber ? GetBySerialNumber(serialNumber) : null;

    /// <summary>The diver's names, by serial number.</summary>
    public IReadOnlyDictionary<long, string> GetNames() => GetComputers()
        .Select(row => (row.SerialNumber, Name: Data(row)?.CustomerComputerName))
        .Where(computer => !string.IsNullOrEmpty(computer.Name))
        .ToDictionary(computer => computer.SerialNumber, computer => computer.Name!);

    /// <summary>Ends when the settings are in the file.</summary>
    public Task AddOrUpdate(AccountSession session, long serialNumber, CustomDiveComputerModel model)
    {
        var row = new CustomDiveComputer
        {
            SerialNumber = serialNumber,
            Version = CURRENT_CUSTOM_COMPUTER_VERSION,
            UpdateTime = RemoteDateTime.UtcNow,
            JsonData = model.ToJson(),
        };
        var written = _tables.Change(
            session,
            rows => rows with { Settings = rows.Settings.SetItem(serialNumber, row) },
            file => file.InsertOrReplace(row));
        onAddOrUpdate.Raise(model);
        return written;
    }

    /// <summary>
    /// Settings of earlier versions get their switches by the kind of computer, once. One that cannot be brought up to
    /// date doesn't stop the others.
    /// </summary>
    internal static async Task DBRecordUpdates(AccountSession session, StoredDiveComputerController computers, CustomDiveComputerService settings)
    {
        foreach (var row in settings.GetComputers().Where(row => row.Version != CURRENT_CUSTOM_COMPUTER_VERSION))
        {
            try
            {
                var computer = computers.GetCachedDeviceBySerialNumber(row.SerialNumber) ?? throw new InvalidDataException("Sequence contains no matching element");
                var model = Data(row) ?? throw new InvalidDataException("The settings cannot be read.");
                var isLowEnergy = computer.ConnectionType == ConnectionKinds.LowEnergy;
                model.AutoConnect = isLowEnergy ? 1 : 0;
                model.AutoDownload = isLowEnergy && DCAgentUtil.IsFullQuickConnctSupport(computer) ? DiveComputerContext.DefaultAutoDownload : 0;
                await settings.AddOrUpdate(session, row.SerialNumber, model);
            }
            catch (Exception ex) when (ex is not OperationCanceledException)
            {
                LogManager.Trace("DB custom update error: " + ex.Message, LogManager.LOGLEVEL.DEBUG);
            }
        }
    }

    internal IReadOnlyList<CustomDiveComputer> GetComputers() => [.. _tables.Rows.Settings.Values];

    private static CustomDiveComputerModel? Data(CustomDiveComputer row)
    {
        try
        {
            return row.JsonData?.FromJson<CustomDiveComputerModel>();
        }
        catch (Newtonsoft.Json.JsonException ex)
        {
            LogManager.Trace($"The settings of the dive computer {row.SerialNumber} cannot be read: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }
}
