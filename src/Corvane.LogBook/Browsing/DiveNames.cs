using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>Names that the diver gave and that stand outside the dive. Where there is none, the dive's own texts are shown.</summary>
public sealed record DiveNames
{
    /// <summary>The diver's name for the dive computer with this serial number, written as in <see cref="DiveLogDetails.SerialNumber"/>.</summary>
    public Func<string, string?> Computer { get; init; } = _ => null;

    /// <summary>The dive site at which the dive began, with its place.</summary>
    public Func<DiveLog, string?> DiveSite { get; init; } = _ => null;
}
