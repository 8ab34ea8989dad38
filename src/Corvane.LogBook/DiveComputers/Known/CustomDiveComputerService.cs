using Corvane.DeviceProtocol;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What the diver chose for the dive computers of the open log book.</summary>
public sealed class CustomDiveComputerService
{
    private readonly KnownDiveComputerTables _tables;

    /// <summary>Every row of the dive table asks for them.</summary>
    private (object? Rows, IReadOnlyDictionary<long, string> Names) _names = (null, new Dictionary<long, string>());

    internal CustomDiveComputerService(KnownDiveComputerTables tables) => _tables = tables;

    /// <summary>Comes at once, before the settings are in the file.</summary>
    public event Action<CustomDiveComputerModel>? onAddOrUpdate;

    /// <summary>None when the computer has no settings, or they cannot be read.</summary>
    public CustomDiveComputerModel? GetBySerialNumber(long serialNumber)
        => _tables.Rows.Settings.GetValueOrDefault(serialNumber) is { } row ? Data(row) : null;

    public CustomDiveComputerModel? GetByConnectionId(string connectionId)
        => _tables.Rows.SerialNumberOf(connectionId) is { } serialNumber ? GetBySerialNumber(serialNumber) : null;

    /// <summary>The diver's names, by serial number.</summary>
    public IReadOnlyDictionary<long, string> GetNames()
    {
        var rows = _tables.Rows.Settings;
        if (_names.Rows == rows) return _names.Names;
        var names = rows.Values
            .Select(row => (row.SerialNumber, Name: Data(row)?.CustomerComputerName))
            .Where(computer => !string.IsNullOrEmpty(computer.Name))
            .ToDictionary(computer => computer.SerialNumber, computer => computer.Name!);
        _names = (rows, names);
        return names;
    }

    /// <summary>Ends when the settings are in the file.</summary>
    public Task AddOrUpdate(AccountSession session, long serialNumber, CustomDiveComputerModel model)
    {
        var row = new CustomDiveComputer
        {
            SerialNumber = serialNumber,
            Version = CustomDiveComputer.PresentVersion,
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
    /// Settings of earlier versions get their switches by the kind of computer, once and at once. One that cannot be brought up
    /// to date doesn't stop the others.
    /// </summary>
    internal static Task DBRecordUpdates(AccountSession session, StoredDiveComputerController computers, CustomDiveComputerService settings)
    {
        return Task.WhenAll(settings.GetComputers().Where(row => row.Version != CustomDiveComputer.PresentVersion).Select(Update));

        async Task Update(CustomDiveComputer row)
        {
            try
            {
                var computer = computers.GetCachedDeviceBySerialNumber(row.SerialNumber) ?? throw new InvalidDataException("The dive computer is not known.");
                var model = Data(row) ?? throw new InvalidDataException("The settings cannot be read.");
                var isLowEnergy = computer.ConnectionType == ConnectionKinds.LowEnergy;
                model.AutoConnect = isLowEnergy ? 1 : 0;
                model.AutoDownload = isLowEnergy && DCAgentUtil.IsFullQuickConnctSupport(computer) ? DiveComputerContext.DefaultAutoDownload : 0;
                await settings.AddOrUpdate(session, row.SerialNumber, model);
            }
            catch (Exception ex)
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
