namespace Corvane.Foundation;

/// <summary>How a dive computer's clock is set.</summary>
public enum SetTimeStyle
{
    NotSupported = 0,
    NoTimezone = 1,
    HessikV6 = 2,
    HessikV7 = 3,
}
