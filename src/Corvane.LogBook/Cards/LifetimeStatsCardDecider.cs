using Corvane.Dives;
using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Cards;

/// <summary>Decides which cards there are, from the top.</summary>
public static class LifetimeStatsCardDecider
{
    /// <param name="rows">The dives that pass the filter, in the diver's order.</param>
    /// <param name="all">All dives of the log book.</param>
    /// <param name="filterText">What stands in the search box.</param>
    /// <param name="tellsWhatsNew">Whether a card may announce a new version. Not needed where a banner does.</param>
    public static IReadOnlyList<ICardData> BuildMap(IReadOnlyList<DiveListTableData> rows, IReadOnlyList<DiveLog> all, string filterText, bool tellsWhatsNew)
    {
        var cards = new List<ICardData>();
        if (tellsWhatsNew && !CVCVersion.HasUserLookedAtWhatsNew) cards.Add(CreateWhatsNewCard());
        if (NewAppSupport.SyncServiceStatus != 0) cards.Add(new NewsCardViewModel(NewAppSupport.SyncServiceStatusMessage));
        if (all.Count == 0) return [.. cards, new IntroductionCard()];
        if (rows.Count == 0) return [.. cards, new NoFilteredDivesMessageCardData(filterText, all.Count)];
        var now = MachinePorts.Clock.GetLocalNow().DateTime;
        return [.. cards, new LifetimeStatsCardData([.. rows.Select(row => row.Dive)], all, now), .. rows.Select(row => new DiveCardViewModel(row))];
    }

    public static CardDataType GetCardType(ICardData card) => card switch
    {
        PeriodStatsCardData => CardDataType.PeriodStatsCard,
        LifetimeStatsCardData => CardDataType.LifetimeStatsCard,
        NoFilteredDivesMessageCardData or IntroductionCard => CardDataType.MessageCard,
        NewsCardViewModel => CardDataType.NewsCard,
        _ => CardDataType.DiveCard,
    };

    private static NewsCardViewModel CreateWhatsNewCard() => new(
        $"{LocalizeHelper.Get("updates/b_cvc_has_updated")} {LocalizeHelper.Get("updates/view_release_notes")}",
        () => _ = WhatsNewLink.OpenLinkCurrentVersion());
}
