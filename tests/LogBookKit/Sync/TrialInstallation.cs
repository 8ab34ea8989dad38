namespace Corvane.TestKit;

/// <summary>An installation as the trial sees it: its folder, its clock, and the process in which it runs.</summary>
internal sealed class TrialInstallation(string name, string folder)
{
    public string Name { get; } = name;

    /// <summary>Changes when the folder is lost.</summary>
    public string Folder { get; set; } = folder;

    public string DeviceId { get; set; } = name;

    public required string TimeZone { get; init; }

    /// <summary>How far its clock is ahead of the true time.</summary>
    public TimeSpan IsAhead { get; set; }

    /// <summary>How much its clock gains in a day.</summary>
    public TimeSpan Gains { get; init; }

    public required TrialProcess Process { get; set; }

    /// <summary>What it had when it was last looked at.</summary>
    public LogBookState State { get; set; } = LogBookState.Empty;

    /// <summary>A copy of its log book from earlier.</summary>
    public string? Backup { get; set; }

    /// <summary>It works on a sync.</summary>
    public bool IsSyncing { get; set; }
}
