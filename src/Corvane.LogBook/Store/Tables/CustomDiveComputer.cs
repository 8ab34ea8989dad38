namespace Corvane.LogBook.Store;

/// <summary>The diver's settings for a dive computer, as JSON.</summary>
internal sealed class CustomDiveComputer
{
    [PrimaryKey, Unique] public long SerialNumber { get; set; }
    public uint Version { get; set; }
    public DateTime UpdateTime { get; set; }
    public string? JsonData { get; set; }
}
