using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What a line shows in the list of the dives on a dive computer.</summary>
public abstract record ManifestRow;

/// <summary>The line over the dives that the log book has, or over those that it hasn't. It folds them away.</summary>
public sealed record ManifestGroupRow(string Text, bool IsOpen) : ManifestRow;

/// <param name="Record">The dive.</param>
/// <param name="State">In the diver's language; empty when there is nothing to say.</param>
/// <param name="Progress">What is being done with it.</param>
/// <param name="IsChosen">The diver has ticked it.</param>
/// <param name="IsOverwritten">Newer dives lie where it was. Little or nothing of it can be had.</param>
public sealed record ManifestDiveRow(ManifestRecord Record, string State, DiveProgress Progress, bool IsChosen, bool IsOverwritten) : ManifestRow
{
    public string Number { get; } = $"{Record.DiveNumber}";

    public string Start { get; } = UnitFormatter.FormatDateTimeString(default(DateTime).FromUnixTimeStamp(Record.StartTime), Settings.TimeFormat, Settings.DateFormat);

    public string Length { get; } = UnitFormatter.SecondsToIsoTime((double)Record.DiveTimeInSeconds);
}
