using Corvane.Dives;
using Corvane.LogBook.Browsing;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Cards;

/// <summary>
/// The card of a dive. Its texts are made when it comes into view, and stand in the diver's units and language as long as
/// the row does. Those that the diver wrote are plain; depth and length have colour tags.
/// </summary>
public sealed record DiveCardViewModel(DiveListTableData Row) : ICardData
{
    /// <summary>The dives stand by dive computer, so each card names its own.</summary>
    private bool NamesComputer { get; } = Settings.sortSetting is SORT_SETTINGS.DiveComputer_ASC or SORT_SETTINGS.DiveComputer_DESC;

    public string Title => DiveCardFactory.GenerateTitle(Row.Dive, NamesComputer ? DiveComputerModelName : null, maxLength: 40);

    public string DiveNumber => DiveLogMetaDataResolver.GetDiveNumber(Row.Dive);

    public string Date => UnitFormatter.FormatLongDateTimeString(Row.Date, Settings.TimeFormat, Settings.DateFormat);

    public string ShortDate => UnitFormatter.FormatDateString(Row.Date, Settings.DateFormat);

    public string Time => UnitFormatter.FormatTime(Row.Date, Settings.TimeFormat);

    public string ShortDateTime => UnitFormatter.FormatDateTimeString(Row.Date, Settings.TimeFormat, Settings.DateFormat);

    public string Depth => float.IsNaN(Row.Depth)
        ? DiveListColumn.Unknown
        : UnitFormatter.FriendlyDepthWithUIStandardsFrom(UnitConverter.FromMeters(Row.Depth, Settings.LengthUnit), Settings.LengthUnit);

    public string Length => UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(Row.DiveLengthSeconds);

    public string DepthAndLength => $"{Depth}   {Length}";

    public string Location => Row.Location.Trim();

    /// <summary>For cards without a title, which would name the dive computer.</summary>
    public string LocationOrComputer => NamesComputer ? DiveComputerModelName : Location;

    public string Buddy => DisplayText.Beginning(Row.Dive.DiveLogDetails.Buddy.Value);

    public string DiveComputerModelName => Row.ComputerInfo;

    public bool Syncable => LogDataUtil.IsLogSyncable(Row.Dive.DiveLogHeader.Mode);

    /// <summary>Says why the card looks different from others.</summary>
    public string? Tip => Syncable ? null : LocalizeHelper.Get("dive_details/cannot_sync");
}
