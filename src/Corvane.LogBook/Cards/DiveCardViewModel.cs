using Corvane.Dives;
using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Cards;

/// <summary>
/// The card of a dive. Its texts are made when it comes into view, and stand in the diver's units and language as long as
/// the row does. Those that the diver wrote are plain; depth and length have colour tags.
/// </summary>
public sealed record DiveCardViewModel(DiveListTableData Row) : ICardData
{
    public string Title => DiveCardFactory.GenerateTitle(Row.Dive, maxLength: 40);

    public string Date => UnitFormatter.FormatLongDateTimeString(Row.Date, Settings.TimeFormat, Settings.DateFormat);

    public string ShortDateTime => UnitFormatter.FormatDateTimeString(Row.Date, Settings.TimeFormat, Settings.DateFormat);

    public string Depth => float.IsNaN(Row.Depth)
        ? DiveListColumn.Unknown
        : UnitFormatter.FriendlyDepthWithUIStandardsFrom(UnitConverter.FromMeters(Row.Depth, Settings.LengthUnit), Settings.LengthUnit);

    public string Length => UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(Row.DiveLengthSeconds);

    public string DepthAndLength => $"{Depth}   {Length}";

    public string Location => Row.Location.Trim();

    public string Buddy => DisplayText.Beginning(Row.Dive.DiveLogDetails.Buddy.Value);

    public string DiveComputerModelName => Row.ComputerInfo;

    public bool Syncable => LogDataUtil.IsLogSyncable(Row.Dive.DiveLogHeader.Mode);

    /// <summary>Says why the card looks different from others.</summary>
    public string? Tip => Syncable ? null : LocalizeHelper.Get("dive_details/cannot_sync");
}
