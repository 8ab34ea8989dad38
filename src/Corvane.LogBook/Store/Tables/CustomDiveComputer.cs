namespace Corvane.LogBook.Store;

/// <summary>The diver's settings for a dive computer, as JSON.</summary>
public sealed class CustomDiveComputer
{
    [PrimaryKey, Unique] public long SerialNumber { get; set; }
    public uint Version { get; set; }
    public DateTime UpdateTime { get; set; }
    public string? JsonData { get; set; }
}
