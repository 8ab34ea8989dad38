namespace Corvane.Foundation;

/// <summary>What the maker tells all installations: whether there is a successor, and how the sync service is.</summary>
public sealed record StatusContainerResponse
{
    /// <summary>There is a successor of this application to tell the diver about.</summary>
    public bool status { get; init; }

    /// <summary>The page where the diver can get the successor.</summary>
    public string? url { get; init; }

    /// <summary>Minutes between two reminders.</summary>
    public int promptInterval { get; init; }

    public bool enableExport { get; init; }

    /// <summary>Minutes until the status is asked for again.</summary>
    public int serverCheckFrequencyMin { get; init; }

    public int syncServiceStatus { get; init; }
    public string? syncServiceStatusMessage { get; init; }
}
