namespace Corvane.LogBook.Store;

/// <summary>A raw log as the cloud keeps it.</summary>
internal sealed class LogDataDTO : log_data
{
    public int header_mode { get; set; }

    /// <summary>The installation that sends the log.</summary>
    public string? source_device { get; set; }
}
