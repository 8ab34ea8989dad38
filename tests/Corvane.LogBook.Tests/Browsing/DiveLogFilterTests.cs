/*
 * Checks DiveLogFilterFactory.CreateFilter, which turns the text of the search box into a test for
 * a single dive. The text may be plain words, comparisons of members named by their path, or both,
 * joined by and, or, not and parentheses. Every test runs its filters against the same dive, so
 * the expected values can be worked out from that one object. The constructor sets the invariant
 * culture and Dispose puts the former one back, since number and date parsing depend on it.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class DiveLogFilterTests : IDisposable
{
    private readonly CultureInfo _formerCulture = CultureInfo.CurrentCulture;

    /// <summary>
    /// The values are chosen for borders. 30.1f is slightly more than 30.1 when widened to double,
    /// so "= 30.1" holds and "&gt; 30.1" fails only if the typed number is compared as a float. The
    /// serial number is searched in hexadecimal, where 1a2b finds it. The date has a time, which
    /// makes it later than a bare 2026-05-01.
    /// </summary>
    private readonly DiveLog _dive = new()
    {
        DbVersion = 12,
        DiveLogHeader = new DiveLogHeader { ComputerSerialNumber = 0x1A2B3C4D, LogVersion = 12, Mode = DiveLogModeUtils.MODE_OC_TEC },
        DiveLogFooter = new DiveLogFooter { MaxDiveDepth = 30.1f, DiveTimeInSeconds = 3600 },
        FinalLog = new FinalLog { Product = FinalLog.HESSIK_PRODUCT, LogVersion = 12 },
        DiveLogDetails = new DiveLogDetails("1")
        {
            Site = new XMLNode("Anvil Wall"),
            Buddy = new XMLNode("Ann Lee"),
            Notes = new XMLNode("A turtle and two rays."),
            DiveNumber = new XMLNode("12"),
            DiveDate = new DateTime(2026, 5, 1, 9, 14, 0),
        },
    };

    public DiveLogFilterTests() => CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

    public void Dispose() => CultureInfo.CurrentCulture = _formerCulture;

    /// <summary>
    /// Without a comparison the whole text is one phrase, "and" included: "turtle and two rays" is
    /// in the notes, "anvil and wall" is nowhere. With one, operators run from left to right
    /// without precedence, so "DbVersion = 12 or DbVersion = 1 and DbVersion = 2" is (true or
    /// false) and false. A "not" covers just the next term or group. An unfinished end, such as
    /// "and DiveLog", is ignored, but a comparison that cannot be read makes the filter fail even
    /// after "DbVersion = 12 or".
    /// </summary>
    [Theory]
    // Plain words.
    [InlineData("anvil", true)]
    [InlineData("ANVİL", true)]
    [InlineData("1a2b", true)]
    [InlineData("2026-05-01", true)]
    [InlineData("۲۰۲۶-۰۵", true)]
    [InlineData("oc tec", true)]
    [InlineData("reef", false)]
    [InlineData("anvil and wall", false)]
    [InlineData("depth > 30", false)]
    [InlineData("Ann Lee, Tom", false)]
    [InlineData("turtle and two rays", true)]
    [InlineData("turtle or two rays", false)]
    [InlineData("not two rays", false)]
    // Members are found in any letter case and compared with what the dive holds.
    [InlineData("divelogfooter.maxdivedepth = 30.1", true)]
    [InlineData("DiveLogFooter.MaxDiveDepth > 30.1", false)]
    [InlineData("DbVersion = -1", false)]
    // A gradient factor that nobody knows is no low one.
    [InlineData("InterpretedLogData.PeakEndGF99 < 50", false)]
    [InlineData("DbVersion > -1", true)]
    [InlineData("DiveLogDetails.Buddy.Value = 'Ann Lee'", true)]
    [InlineData("DiveLogDetails.Buddy.Value = 'ann lee'", false)]
    [InlineData("DiveLogDetails.Buddy.Value : Lee", true)]
    [InlineData("DiveLogDetails.DiveNumber.Value = 12", true)]
    [InlineData("DiveLogDetails.DiveDate > 2026-05-01", true)]
    [InlineData("DiveLogDetails.DiveDate > 2026-05-02", false)]
    // Operators of equal rank, from left to right.
    [InlineData("DbVersion = 12 or DbVersion = 1 and DbVersion = 2", false)]
    [InlineData("DbVersion = 12 or (DbVersion = 1 and DbVersion = 2)", true)]
    [InlineData("not DbVersion = 1 and DbVersion = 12", true)]
    [InlineData("not (DbVersion = 1 or DbVersion = 12) and DbVersion = 12", false)]
    [InlineData("DbVersion = 1 or ((DbVersion = 2) or DbVersion = 12)", true)]
    [InlineData("DbVersion = 12 and", true)]
    [InlineData("DbVersion = 12 and DiveLog", true)]
    // Words beside them are looked for, too.
    [InlineData("DbVersion = 12 and turtle", true)]
    [InlineData("DbVersion = 12 and wreck", false)]
    [InlineData("DbVersion = 12 wreck", false)]
    [InlineData("wreck DbVersion = 12", false)]
    [InlineData("wreck or DbVersion = 12", true)]
    [InlineData("DbVersion = 12 and anvil wall", true)]
    [InlineData("DbVersion = 12 and wall anvil", false)]
    [InlineData("DbVersion = 12 and not (wreck or reef)", true)]
    [InlineData("DbVersion = 12 and 2026-05-01", true)]
    [InlineData("DbVersion = 1 DbVersion = 12", false)]
    // An operator without its operand changes nothing.
    [InlineData("and DbVersion = 1", false)]
    [InlineData("DbVersion = 12 && DbVersion = 1", false)]
    [InlineData("DbVersion = 1 || DbVersion = 12", true)]
    // What can't be compared is plain words.
    [InlineData("DiveLogFooter.MaxDiveDepth >= 10", false)]
    [InlineData("DiveLogFooter.MaxDiveDepth == 30.1", false)]
    [InlineData("DiveLogFooter.MaxDiveDepth > 10m", false)]
    [InlineData("DiveLogFooter.MaxDive > 10", false)]
    [InlineData("10 < DiveLogFooter.MaxDiveDepth", false)]
    [InlineData("DiveLogDetails.DiveDate > 2024", false)]
    [InlineData("DiveLogDetails.DiveDate > 2024 and DbVersion = 12", false)]
    [InlineData("DbVersion = 12 or DiveLogFooter.MaxDiveDepth >= 10", false)]
    [InlineData("DiveLogDetails.Site.Value contains = Wall", false)]
    public void A_dive_passes(string filter, bool passes) => Assert.Equal(passes, DiveLogFilterFactory.CreateFilter(filter)(_dive));

    /// <summary>
    /// The dive's depth is 30.1 and its date 1 May 2026. In German both 29.5 and 29,5 must pass;
    /// read as a group separator, the point would make it 295 and fail. 02.05.2026 is 2 May, not 5
    /// February, which would pass. A Thai calendar would take 2026 for the Gregorian year 1483 and
    /// let the dive through, so ISO dates have to stay Gregorian.
    /// </summary>
    [Theory]
    [InlineData("de-DE", "DiveLogFooter.MaxDiveDepth > 30.5", false)]
    [InlineData("de-DE", "DiveLogFooter.MaxDiveDepth > 29.5", true)]
    [InlineData("de-DE", "DiveLogFooter.MaxDiveDepth > 30,5", false)]
    [InlineData("de-DE", "DiveLogFooter.MaxDiveDepth > 29,5", true)]
    [InlineData("de-DE", "DiveLogDetails.DiveDate > 30.04.2026", true)]
    [InlineData("de-DE", "DiveLogDetails.DiveDate > 02.05.2026", false)]
    [InlineData("fa-IR", "DiveLogFooter.MaxDiveDepth > ۲۹٫۵", true)]
    [InlineData("fa-IR", "DiveLogFooter.MaxDiveDepth > ۳۰٫۵", false)]
    [InlineData("th-TH", "DiveLogDetails.DiveDate > 2026-05-02", false)]
    [InlineData("en-US", "DiveLogFooter.MaxDiveDepth > 29,5", false)]
    public void Numbers_and_dates_mean_the_same_in_every_language(string culture, string filter, bool passes)
    {
        // Replaces the invariant culture from the constructor before the filter is created, as
        // parsing happens under the current culture.
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        Assert.Equal(passes, DiveLogFilterFactory.CreateFilter(filter)(_dive));
    }

    /// <summary>
    /// The first part already lets the dive through and the second is typed letter by letter. On
    /// the way come half a member name, an operator without a value, an open quote or parenthesis,
    /// a lone minus sign and a date such as 2024-1. None of them may empty the list while the diver
    /// is still typing.
    /// </summary>
    [Theory]
    [InlineData("DbVersion = 12", " and DiveLogDetails.Site.Value contains Anvil")]
    [InlineData("DbVersion = 12", " and not (divelogdetails.buddy.value : Tom or DiveLogFooter.MaxDiveDepth < 30)")]
    [InlineData("DbVersion = 12 and turtle", " and two or whale")]
    [InlineData("DiveL", "ogFooter.MaxDiveDepth > 30")]
    [InlineData("turtle diveL", "ogDetails.Site.Value contains Anvil")]
    [InlineData("DiveLogDetails.Site.Value contains", " 'Anvil Wall' and DiveLogFooter.MaxDiveDepth > -1.5")]
    [InlineData("DiveLogDetails.DiveDate > 2024-", "11-30 and turtle")]
    public void What_is_being_typed_hides_no_dive(string typed, string rest)
    {
        // Runs from no letter up to and including the full rest, so the finished filter is checked
        // as well.
        for (var letters = 0; letters <= rest.Length; letters++)
        {
            var filter = typed + rest[..letters];
            // The filter is passed as the message, which shows at which letter a failure occurred.
            Assert.True(DiveLogFilterFactory.CreateFilter(filter)(_dive), filter);
        }
    }

    /// <summary>
    /// A parser that called itself for each group could run out of stack here, and .NET ends the
    /// whole process on a stack overflow instead of throwing something that can be caught. The
    /// result is false because the dive does not contain such a text.
    /// </summary>
    [Theory]
    [InlineData("(")]
    [InlineData("not ")]
    public void A_pasted_text_of_thousands_of_groups_is_plain_words(string part)
        => Assert.False(DiveLogFilterFactory.CreateFilter(string.Concat(Enumerable.Repeat(part, 100_000)))(_dive));
}
