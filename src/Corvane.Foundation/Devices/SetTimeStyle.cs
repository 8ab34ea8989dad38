namespace Corvane.Foundation;

/// <summary>How a dive computer's clock is set.</summary>
public enum SetTimeStyle
{
    NotSupported = 0,

    /// <summary>To the local time.</summary>
    NoTimezone = 1,

    /// <summary>With the time zone, if version 6 of the firmware knows it. <see cref="HessikV7"/> becomes this by itself.</summary>
    HessikV6 = 2,

    /// <summary>With the time zone, if version 7 of the firmware knows it. Versions before 6 get the local time.</summary>
    HessikV7 = 3,
}
