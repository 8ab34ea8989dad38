namespace Corvane.LogBook.Store;

/// <summary>The id under which the machine's Bluetooth knows a dive computer.</summary>
internal sealed class IdToDiveComputer
{
    [PrimaryKey, Unique] public long SerialNumber { get; set; }
    public long Version { get; set; }
    public string? DiveComputerConnectionId { get; set; }
}
