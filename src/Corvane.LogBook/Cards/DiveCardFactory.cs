using Corvane.Dives;

namespace Corvane.LogBook.Cards;

/// <summary>What a dive is called on its card.</summary>
internal static class DiveCardFactory
{
    private const int LettersBeforeEllipsis = 37;

    /// <summary>The dive's number and the time of day, as in "12  Morning dive", or its dive computer.</summary>
    public static string GenerateTitle(DiveLog dive, string? computer, int maxLength)
    {
        var title = $"{DiveLogMetaDataResolver.GetDiveNumber(dive)}  {computer ?? GetFriendlyTimeFrameTextFromHour(dive.DiveLogDetails.DiveDate.Hour)}".TrimStart();
        return title.Length < maxLength ? title : title[..LettersBeforeEllipsis] + "...";
    }

    public static string GetFriendlyTimeFrameTextFromHour(int hour) => LocalizeHelper.Get(hour switch
    {
        < 13 => "dive_details/early_dive",
        < 17 => "dive_list/afternoon_dive",
        < 21 => "dive_list/evening_dive",
        _ => "dive_list/night_dive",
    });
}
