using Corvane.Dives;
using Corvane.Dives.CoreParserUtilities;

namespace Corvane.LogBook.Graph;

/// <summary>A mark that the diver set on the dive computer.</summary>
/// <remarks>
/// After kind, type and time, as <see cref="InfoEvent"/> reads them: serial number, word at 2; heading in degrees, quad
/// at 8; type of tag, quad at 12. Records may be longer.
/// </remarks>
internal sealed record TagInfoEvent(uint EventSerialNumber, DateTime TimeStamp, uint CompassHeading, uint TagType)
{
    public const uint COMPASS_DISABLED = 0xFFFFFFFF;

    /// <summary>No diver's tag: it marks where a dive begins among several.</summary>
    public const uint DiveStart = 100;

    private const int Length = 16;

    public static TagInfoEvent? ParseTagInfoEvent(byte[] rawBytes) => rawBytes is [0x30, 0x26, ..] && rawBytes.Length >= Length
        ? new(
            ParsingUtil.ParseWord(rawBytes, 2),
            new InfoEvent(rawBytes).TimeStamp,
            ParsingUtil.ParseQuad(rawBytes, 8),
            ParsingUtil.ParseQuad(rawBytes, 12))
        : null;

    public static string TagTypeToFriendlyName(uint tagType) => LocalizeHelper.Get(tagType switch
    {
        0 => "dive_computer/tag_info_event_interest",
        1 => "dive_computer/tag_info_event_nav_point",
        2 => "dive_computer/tag_info_event_danger",
        3 => "dive_computer/tag_info_event_animal",
        4 => "dive_computer/tag_info_event_issue",
        5 => "dive_computer/tag_info_event_injury",
        _ => "dive_computer/not_applicable_abbreviation",
    });

    public override string ToString()
        => $"Tag:{TagType}-{TagTypeToFriendlyName(TagType)}, Timestamp:'{TimeStamp}', Compass Heading: {CompassHeading}, EventSerialNumber:{EventSerialNumber}";
}
