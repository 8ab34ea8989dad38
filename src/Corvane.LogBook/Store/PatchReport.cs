namespace Corvane.LogBook.Store;

/// <summary>What became of a database file that was brought to the present version.</summary>
public sealed class PatchReport
{
    public required string DbFilePath { get; init; }
    public string DbFileName => Path.GetFileName(DbFilePath);

    /// <summary>The full path of the folder that holds the file.</summary>
    public string FolderPath => Path.GetDirectoryName(DbFilePath)!;

    /// <summary>The version that the last step reached; 0 when none was needed.</summary>
    public int LastPatched { get; set; }

    /// <summary>What SQLite found out about the file before the first step; "ok" for a sound one.</summary>
    public string IntegrityResult { get; set; } = "";

    public int Code { get; set; }
    public string Message { get; set; } = "";
    public Exception? Exception { get; set; }
}
