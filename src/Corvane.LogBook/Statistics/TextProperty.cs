namespace Corvane.LogBook.Statistics;

/// <summary>What a statistic can take from a dive as a text.</summary>
internal enum TextProperty
{
    Location,
    Site,
    DiveLogDetailsId,
}
