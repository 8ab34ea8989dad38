namespace Corvane.LogBook.Store;

/// <summary>A step by which the file's tables came to a newer version.</summary>
internal sealed class CVC_TableVersion
{
    [PrimaryKey, AutoIncrement] public int Id { get; set; }
    public int DbVersion { get; set; }

    /// <summary>The version before.</summary>
    public int Updated { get; set; }
}
