namespace Corvane.LogBook.DiveSync;

/// <summary>How long something took, by the clock of the machine.</summary>
internal sealed class DateTimeLog
{
    public DateTime Start { get; set; }
    public DateTime End { get; set; }
}
