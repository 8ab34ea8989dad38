namespace Corvane.LogBook.Store;

/// <summary>The diver's settings for a dive computer, as JSON.</summary>
internal sealed class CustomDiveComputer
{
    /// <summary>Rows of earlier versions get their switches anew.</summary>
    public const uint PresentVersion = 2;

    [PrimaryKey, Unique] public long SerialNumber { get; set; }
    public uint Version { get; set; }
    public DateTime UpdateTime { get; set; }
    public string? JsonData { get; set; }
}
