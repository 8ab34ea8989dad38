namespace Corvane.TestKit;

/// <summary>A thing that the cloud keeps for somebody.</summary>
[Table("records")]
public sealed class CloudRecord
{
    /// <summary>Owner, kind and id in one.</summary>
    [PrimaryKey]
    public string Key { get; set; } = "";

    [Indexed]
    public string Shelf { get; set; } = "";

    /// <summary>The id as the application has sent it.</summary>
    public string Id { get; set; } = "";

    /// <summary>JSON.</summary>
    public string Body { get; set; } = "";

    /// <summary>JSON too: who changed it, and when; empty for what has none.</summary>
    public string Metadata { get; set; } = "";

    /// <summary>When it was written, by the cloud's clock.</summary>
    public DateTime Time { get; set; }
}
