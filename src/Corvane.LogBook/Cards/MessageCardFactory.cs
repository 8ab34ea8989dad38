/*
 * Builds the two messages that take the place of dives, by filling translated templates.
 */
namespace Corvane.LogBook.Cards;

/// <summary>What is said in place of dives, with colour tags.</summary>
public static class MessageCardFactory
{
    /// <summary>
    /// The search text is escaped because the result is read for colour tags, and the diver may
    /// have typed characters that look like one.
    /// </summary>
    public static string BuildNoFilteredDivesCard(NoFilteredDivesMessageCardData data)
        => LocalizeHelper.Format("dive_list/f_filter_no_dives_0_1", DisplayText.Escape(data.FilterText), data.TotalDives);

    public static string BuildIntroductionDivesCard() => LocalizeHelper.Format(
        "dive_list/message_card_factory_no_dives",
        UIStandards.ApplyTitleColour(LocalizeHelper.Get("dive_list/no_dives_to_show")),
        UIStandards.ApplyValueColour(LocalizeHelper.Get("menu/connect")),
        UIStandards.ApplyValueColour(LocalizeHelper.Get("menu/profile")));
}
