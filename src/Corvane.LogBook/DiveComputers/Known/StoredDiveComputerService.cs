using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Which dive computers the open log book knows, and by which id each is connected.</summary>
public sealed class StoredDiveComputerService
{
    private const uint CURRENT_STORED_COMPUTER_VERSION = 1;
    private const long CURRENT_CONNECTION_ID_VERSION = 1;

    private readonly KnownDiveComputerTables _tables;

    internal StoredDiveComputerService(KnownDiveComputerTables tables) => _tables = tables;

    /// <summary>In the order of their serial numbers.</summary>
    internal IReadOnlyList<StoredDiveComputer> GetAll() => [.. _tables.Rows.Computers.Values];

    internal StoredDiveComputer? GetBySerialNumber(long serialNumber) => _tables.Rows.Computers.GetValueOrDefault(serialNumber);

    internal StoredDiveComputer? GetByConnectionId(string connectionId)
        => _tables.Rows.SerialNumberOf(connectionId) is { } serialNumber ? GetBySerialNumber(serialNumber) : null;

    internal string? GetConnectionId(long serialNumber) => _tables.Rows.Ids.GetValueOrDefault(serialNumber)?.DiveComputerConnectionId;

    /// <summary>A computer has one id, and an id belongs to one computer: to the one that was connected by it last.</summary>
    /// <param name="session">Whose dive computer it is.</param>
    /// <param name="computer">Replaces what was known of it.</param>
    /// <param name="deviceId">Without one, the computer keeps its id.</param>
    internal Task Upsert(AccountSession session, CachedLinkedDevice computer, string? deviceId)
    {
        var row = new StoredDiveComputer { SerialNumber = computer.SerialNumber, Version = CURRENT_STORED_COMPUTER_VERSION, JsonData = computer.ToJson() };
        if (string.IsNullOrEmpty(deviceId))
        {
            return _tables.Change(
                session,
                rows => rows with { Computers = rows.Computers.SetItem(row.SerialNumber, row) },
                file => file.InsertOrReplace(row));
        }

        var id = new IdToDiveComputer { SerialNumber = computer.SerialNumber, Version = CURRENT_CONNECTION_ID_VERSION, DiveComputerConnectionId = deviceId };
        return _tables.Change(
            session,
            rows => rows with
            {
                Computers = rows.Computers.SetItem(row.SerialNumber, row),
                Ids = rows.Ids.RemoveRange(rows.Ids.Values.Where(other => other.DiveComputerConnectionId == deviceId).Select(other => other.SerialNumber)).SetItem(id.SerialNumber, id),
            },
            file =>
            {
                file.InsertOrReplace(row);
                file.Execute($"delete from {nameof(IdToDiveComputer)} where {nameof(IdToDiveComputer.DiveComputerConnectionId)} = ?", deviceId);
                file.InsertOrReplace(id);
            });
    }

    /// <summary>Removes the dive computer, its id and the diver's settings for it.</summary>
    internal Task Remove(AccountSession session, long serialNumber) => _tables.Change(
        session,
        rows => rows with { Computers = rows.Computers.Remove(serialNumber), Ids = rows.Ids.Remove(serialNumber), Settings = rows.Settings.Remove(serialNumber) },
        file =>
        {
            file.Delete<StoredDiveComputer>(serialNumber);
            file.Delete<IdToDiveComputer>(serialNumber);
            file.Delete<CustomDiveComputer>(serialNumber);
        });
}
