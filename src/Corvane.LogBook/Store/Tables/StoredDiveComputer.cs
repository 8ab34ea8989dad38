namespace Corvane.LogBook.Store;

/// <summary>A dive computer that has been connected, as JSON.</summary>
internal sealed class StoredDiveComputer
{
    [PrimaryKey, Unique] public long SerialNumber { get; set; }
    public uint Version { get; set; }
    public string? JsonData { get; set; }
}
