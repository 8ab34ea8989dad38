namespace Corvane.LogBook.DiveComputers;

/// <summary>What the diver chose for a dive computer. Kept as JSON, with its members in this order; switches are 0 and 1.</summary>
public sealed class CustomDiveComputerModel
{
    /// <summary>The diver's name for it.</summary>
    public string? CustomerComputerName { get; set; }

    /// <summary>Two lines, as they were last sent.</summary>
    public string StartupText { get; set; } = "";

    public int AutoConnect { get; set; } = 1;

    public int AutoDownload { get; set; } = 1;

    public int BackgroundDownloadEnabled { get; set; }
}
