using Corvane.Dives;
using Corvane.LogBook.Browsing;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Cards;

/// <summary>
/// The card of a dive. Its texts are made when it comes into view, in the diver's units and language. When these change, the
/// dive gets a new row and card. Texts that the diver wrote are plain; depth and length have colour tags.
/// </summary>
public sealed record DiveCardViewModel(DiveListTableData Row) : ICardData
{
    /// <summary>Whether the card names the dive computer: it does while the dives are sorted by that.</summary>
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

    public string Length => Row.DiveLengthSeconds is { } seconds ? UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(seconds) : DiveListColumn.Unknown;

    public string DepthAndLength => $"{Depth}   {Length}";

    public string Location => Row.Location.Trim();

    /// <summary>For cards without a title: on others, the title names the dive computer.</summary>
    public string LocationOrComputer => NamesComputer ? DiveComputerModelName : Location;

    public string Buddy => DisplayText.Beginning(Row.Dive.DiveLogDetails.Buddy.Value);

    public string DiveComputerModelName => Row.ComputerInfo;

    public bool Syncable => LogDataUtil.IsLogSyncable(Row.Dive.DiveLogHeader.Mode);

    /// <summary>Explains why the card of a dive that can't be synced looks different.</summary>
    public string? Tip => Syncable ? null : LocalizeHelper.Get("dive_details/cannot_sync");
}
