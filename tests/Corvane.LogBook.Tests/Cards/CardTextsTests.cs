/*
 * Checks the texts on the cards of the log book: titles, figures in the chosen units, statistics,
 * messages and the order of the cards. Dive and Card build a dive with a known start and length
 * and wrap it as a card, while the factories for statistics and messages are called directly.
 * Texts depend on culture and settings, so both are set up before each test. Expected sums rest on
 * the 30 minutes that Dive gives each dive.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.TestKit;
using static Corvane.LogBook.Cards.PeriodStatsCardData;

namespace Corvane.LogBook.Tests.Cards;

public sealed class CardTextsTests : IDisposable
{
    private static readonly DateTime Now = new(2026, 6, 30, 12, 0, 0);

    private readonly FreshSettings _settings = new();

    /// <summary>
    /// Decimal points and month names such as "March" would otherwise follow the machine's
    /// language.
    /// </summary>
    public CardTextsTests() => CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

    public void Dispose() => _settings.Dispose();

    /// <summary>
    /// A title of 39 characters stays whole: 25 digits, two spaces and "Morning dive". With 26
    /// digits it would have 40, and becomes its first 37 characters and three dots. The hours show
    /// that 12 still counts as morning, while 13, 17 and 21 fall into the later parts of the day.
    /// </summary>
    [Theory]
    [InlineData("1234", 12, "1234  Morning dive")]
    [InlineData("1234", 13, "1234  Afternoon dive")]
    [InlineData("1234", 17, "1234  Evening dive")]
    [InlineData("1234", 21, "1234  Night dive")]
    [InlineData("1234567890123456789012345", 9, "1234567890123456789012345  Morning dive")]
    [InlineData("12345678901234567890123456", 9, "12345678901234567890123456  Morning d...")]
    public void A_card_is_titled_by_number_and_time_of_day(string number, int hour, string title)
    {
        // Now is at noon, so its time is cut off first; otherwise hour 13 would end up at one in
        // the night.
        var dive = Dive(Now.Date.AddHours(hour));
        dive.DiveLogDetails.DiveNumber = new XMLNode(number);
        Assert.Equal(title, Card(dive).Title);
    }

    [Fact]
    public void A_card_tells_what_is_known_in_the_divers_units()
    {
        // Dives keep metres and only the card converts: 30 m times 3.28084 gives 98.4ft.
        Settings.SetLengthUnits((int)SettingDefinitions.LengthUnits.Imperial);
        var dive = Dive(Now);
        (dive.DiveLogFooter.MaxDiveDepth, dive.DiveLogHeader.Mode) = (30, 20);
        dive.DiveLogDetails.Location = dive.DiveLogDetails.Site = new XMLNode("");
        var card = Card(dive);
        Assert.Equal(("98.4ft", "", false), (DisplayText.Plain(card.Depth), card.Location, card.Syncable));
        Assert.Equal("This dive cannot be synced.", card.Tip);
    }

    [Fact]
    public void Cards_that_stand_by_dive_computer_name_theirs_also_without_a_title()
    {
        Settings.sortSetting = SettingDefinitions.SORT_SETTINGS.DiveComputer_DESC;
        var card = Card(Dive(Now));
        // Compared with the row's own text, so the test holds whatever computer the sample dive
        // names.
        Assert.Equal(card.Row.ComputerInfo, card.LocationOrComputer);
        Assert.EndsWith(card.Row.ComputerInfo, card.Title, StringComparison.Ordinal);
    }

    [Fact]
    public void Figures_tell_of_all_dives_only_while_a_filter_hides_some()
    {
        // The recent figures take in the dive three days ahead and the one 29.9 days back, but not
        // the one exactly 30 days back, hence 2. Four dives of 30 minutes make 2h 0min.
        DiveLog[] all = [Dive(Now.AddDays(3)), Dive(Now.AddDays(-29.9)), Dive(Now.AddDays(-30)), Dive(Now.AddYears(-9))];
        var figures = StatsCardFactory.BuildLifetimeStatsCardViewModel(new(all, all, Now), "");
        Assert.Equal(("All your dives", "4", "2h 0min"), (figures.MainTitle, figures.MainTotalDives, DisplayText.Plain(figures.MainTotalUnderWaterTime)));
        Assert.Equal(("Dives of the last 30 days", "2"), (figures.RecentTitle, figures.RecentTotalDives));

        // The filter drops the dive that lies ahead. That leaves 3 of 4 dives, 1h 30min of 2h, and
        // one of the two recent ones.
        figures = StatsCardFactory.BuildLifetimeStatsCardViewModel(new(all[1..], all, Now), "reef");
        Assert.Equal(("All your dives for 'reef'", "3/4", "1h 30min/2h 0min"), (figures.MainTitle, figures.MainTotalDives, DisplayText.Plain(figures.MainTotalUnderWaterTime)));
        Assert.Equal("1/2", figures.RecentTotalDives);
    }

    [Fact]
    public void The_cards_begin_with_news_and_say_why_there_are_no_dives()
    {
        var dives = DivingLife.Of(2);
        var rows = dives.Select(dive => DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames())).ToList();
        Assert.Equal([CardDataType.NewsCard, CardDataType.MessageCard], Kinds([], []));
        // Here dives exist but the filter hides them, which must still give a message card in
        // place of statistics.
        Assert.Equal([CardDataType.NewsCard, CardDataType.MessageCard], Kinds([], dives));
        Assert.Equal([CardDataType.NewsCard, CardDataType.LifetimeStatsCard, CardDataType.DiveCard, CardDataType.DiveCard], Kinds(rows, dives));

        Preferences.SetInt("ServiceStatus", 1);
        Preferences.SetText("ServiceStatusMessage", "Back at noon");
        // No news is asked for, so the news card in front can come only from the service message.
        Assert.Equal("Back at noon", Assert.IsType<NewsCardViewModel>(LifetimeStatsCardDecider.BuildMap(rows, dives, "", tellsWhatsNew: false)[0]).Body);

        static IEnumerable<CardDataType> Kinds(IReadOnlyList<DiveListTableData> rows, DiveLog[] all)
            => LifetimeStatsCardDecider.BuildMap(rows, all, "", tellsWhatsNew: true).Select(LifetimeStatsCardDecider.GetCardType);
    }

    [Fact]
    public void A_filter_that_looks_like_a_tag_is_shown_as_it_stands()
    {
        var message = MessageCardFactory.BuildNoFilteredDivesCard(new("<color=#FF0000>Reef</color>", 340));
        // Had the diver's text been read as markup, the run would carry a colour or the text would
        // fall into several runs.
        var run = Assert.Single(DisplayText.Read(message));
        Assert.Null(run.Colour);
        Assert.Contains("340", run.Text, StringComparison.Ordinal);
        Assert.StartsWith("No dives yet", DisplayText.Plain(MessageCardFactory.BuildIntroductionDivesCard()), StringComparison.Ordinal);
    }

    /// <summary>
    /// The difference counts periods back from the present one: for the same value 2024, -1 gives
    /// "Last year in depth" and 0 "Your dives in 2024". A week has no date text.
    /// </summary>
    [Theory]
    [InlineData(PeriodTypes.WEEK, 0, -1, "Last week's dives", "")]
    [InlineData(PeriodTypes.WEEK, 0, 0, "Your dives this week", "")]
    [InlineData(PeriodTypes.MONTH, 3, 0, "Your dives in March", "March")]
    [InlineData(PeriodTypes.YEAR, 2024, -1, "Last year in depth", "2024")]
    [InlineData(PeriodTypes.YEAR, 2024, 0, "Your dives in 2024", "2024")]
    public void A_card_about_a_period_counts_also_the_dives_that_are_gone(PeriodTypes type, int value, int difference, string title, string date)
    {
        var dives = DivingLife.Of(2);
        // The id "gone" has no dive in the cache but still counts, hence "3". Times come from the
        // two dives that are found: 5,400 seconds each make 3h 00min in all and 1h 30min for one,
        // where sharing the total among three ids would give 1h.
        var ids = dives.Select(DiveLogSerialNumberUtil.GetDiveID).Append("gone").ToList();
        foreach (var dive in dives) dive.DiveLogFooter.DiveTimeInSeconds = 5_400;
        var card = StatsCardFactory.BuildStatsCardViewModel(new(ids, type, value, difference), new MemoryCache(dives));
        Assert.Equal(new(title, date, "3", "3h 00min", "1h 30min", $"{dives.Select(dive => dive.DiveLogDetails.Location.Value).Distinct().Count()}"), card);
    }

    private static DiveLog Dive(DateTime start)
    {
        var dive = DivingLife.Of(1)[0];
        (dive.DiveLogDetails.DiveDate, dive.DiveLogFooter.DiveTimeInSeconds) = (start, 1_800);
        return dive;
    }

    private static DiveCardViewModel Card(DiveLog dive) => new(DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames()));
}
