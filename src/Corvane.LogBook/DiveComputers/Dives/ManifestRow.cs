using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What a line shows in the list of the dives on a dive computer.</summary>
/// <param name="Description">All of it in one line, for screen readers and for the filter.</param>
public abstract record ManifestRow(string Description);

/// <summary>The line over the dives that the log book has, or over those that it hasn't. It folds them away.</summary>
public sealed record ManifestGroupRow(string Text, bool IsOpen) : ManifestRow(Text);

/// <param name="Record">The dive.</param>
/// <param name="State">In the diver's language; empty when there is nothing to say.</param>
/// <param name="Progress">What is being done with it.</param>
/// <param name="IsChosen">The diver has ticked it.</param>
/// <param name="IsOverwritten">Newer dives lie where it was. Little or nothing of it can be had.</param>
public sealed record ManifestDiveRow(ManifestRecord Record, string State, DiveProgress Progress, bool IsChosen, bool IsOverwritten)
    : ManifestRow($"{Record.DiveNumber} {DescribeStart(Record)} {DescribeLength(Record)} {State}")
{
    public string Number { get; } = $"{Record.DiveNumber}";

    public string Start { get; } = DescribeStart(Record);

    public string Length { get; } = DescribeLength(Record);

    public bool HasArrived => Progress == DiveProgress.Arrived;

    /// <summary>How far that is takes the place of the dive's length.</summary>
    public bool IsDownloading => Progress == DiveProgress.Downloading;

    private static string DescribeStart(ManifestRecord record)
        => UnitFormatter.FormatDateTimeString(default(DateTime).FromUnixTimeStamp(record.StartTime), Settings.TimeFormat, Settings.DateFormat);

    private static string DescribeLength(ManifestRecord record) => UnitFormatter.SecondsToIsoTime((double)record.DiveTimeInSeconds);
}
