using System.Globalization;
using Corvane.LogBook.Browsing;
using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What the open log book keeps about dive computers, in its two stores.</summary>
public sealed class KnownDiveComputers
{
    private readonly KnownDiveComputerTables _tables;

    /// <param name="database">To be opened later than this is made.</param>
    /// <param name="browsing">Its lists show the diver's names for dive computers.</param>
    public KnownDiveComputers(SQLiteConnectionReference database, BrowsingModule browsing)
    {
        _tables = new KnownDiveComputerTables(database);
        Computers = new StoredDiveComputerService(_tables);
        Settings = new CustomDiveComputerService(_tables);
        browsing.Names.Computer = GetName;
        _tables.SettingsChanged += browsing.FollowNames;
        _tables.FoundHeld += () => AllRead = TakeInImported();
    }

    /// <summary>
    /// An import has brought dive computers with the dives of another log book, or those of the open one could not be read before.
    /// </summary>
    public event Action? Imported;

    /// <summary>Ends when those of the open log book have been read, which another program may hold. Until then none counts as new.</summary>
    public Task AllRead { get; private set; } = Task.CompletedTask;

    public StoredDiveComputerService Computers { get; }

    public CustomDiveComputerService Settings { get; }

    /// <summary>The diver's name for a dive computer; none when they gave none.</summary>
    /// <param name="serialNumber">In hexadecimal digits.</param>
    public string? GetName(string serialNumber)
        => uint.TryParse(serialNumber, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var number) ? Settings.GetNames().GetValueOrDefault(number) : null;

    /// <summary>By what a diver finds the dives of their dive computers.</summary>
    public IReadOnlyList<StoredComputerText> GetTexts() => [.. Settings.GetNames().Select(computer => new StoredComputerText(computer.Key, computer.Value))];

    /// <summary>To be called when another log book has been imported.</summary>
    public async Task TakeInImported()
    {
        await _tables.ReadAgain();
        await EventProcessor.instance.Run(() =>
        {
            Imported.Raise();
            return Task.CompletedTask;
        });
    }
}
