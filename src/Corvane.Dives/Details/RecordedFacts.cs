using System.Globalization;

namespace Corvane.Dives;

/// <summary>What a dive's log itself says about things that a diver may correct.</summary>
/// <param name="Start">By the dive computer's clock.</param>
public sealed record RecordedFacts(DateTime Start, string Number)
{
    public static RecordedFacts Of(DiveLog dive)
        => new(DateTimeExtensions.FromUnixTime(dive.DiveLogHeader.Timestamp), dive.DiveLogHeader.DiveNumber.ToString(CultureInfo.InvariantCulture));
}
