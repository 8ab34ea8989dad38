using System.Globalization;
using Corvane.LogBook.Browsing;
using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What the open log book keeps about dive computers, in its two stores.</summary>
public sealed class KnownDiveComputers
{
    private readonly KnownDiveComputerTables _tables;

    /// <param name="database">To be opened later than this is made.</param>
    public KnownDiveComputers(SQLiteConnectionReference database)
    {
        _tables = new KnownDiveComputerTables(database);
        Computers = new StoredDiveComputerService(_tables);
        Settings = new CustomDiveComputerService(_tables);
    }

    /// <summary>Of what the diver named. Comes on any thread.</summary>
    public event Action? NamesChanged
    {
        add => _tables.SettingsChanged += value;
        remove => _tables.SettingsChanged -= value;
    }

    public StoredDiveComputerService Computers { get; }

    public CustomDiveComputerService Settings { get; }

    /// <summary>The diver's name for a dive computer; none when they gave none.</summary>
    /// <param name="serialNumber">In hexadecimal digits.</param>
    public string? GetName(string serialNumber)
        => uint.TryParse(serialNumber, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var number) ? Settings.GetNames().GetValueOrDefault(number) : null;

    /// <summary>By what a diver finds the dives of their dive computers.</summary>
    public IReadOnlyList<StoredComputerText> GetTexts() => [.. Settings.GetNames().Select(computer => new StoredComputerText(computer.Key, computer.Value))];

    /// <summary>After somebody else has changed the log book's file, as an import does.</summary>
    public Task ReadAgain() => _tables.ReadAgain();
}
