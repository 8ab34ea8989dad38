/*
 * Checks that StoredDateTime writes a time as one fixed text and reads several notations back as
 * the same time, whatever the culture and time zone. xUnit makes a new instance for each case, so
 * the field keeps the culture from before the test body changes it, and Dispose puts it back.
 */
using System.Globalization;
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class StoredDateTimeTests : IDisposable
{
    private readonly CultureInfo _former = CultureInfo.CurrentCulture;

    public static TheoryData<string, string> Places
    {
        get
        {
            var places = new TheoryData<string, string>();
            foreach (var culture in (string[])["en-US", "fi-FI", "th-TH"])
            {
                foreach (var zone in (string[])["Asia/Tokyo", "America/New_York"])
                    places.Add(culture, zone);
            }

            return places;
        }
    }

    public void Dispose() => CultureInfo.CurrentCulture = _former;

    [Theory]
    [MemberData(nameof(Places))]
    public void Every_stored_form_is_the_same_time_wherever_it_is_read(string culture, string zone)
    {
        // Set before anything is read, because the second group of texts comes back in local time.
        using var _ = new LocalTimeZone(zone);
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        var time = new DateTime(2021, 3, 4, 13, 2, 3);

        // The fraction is cut, not rounded: 13:02:03.999 is written as 13:02:03. Under th-TH the
        // year must stay 2021, although that culture's calendar counts 2564.
        var written = StoredDateTime.Write(time.AddMilliseconds(999));
        Assert.Equal("2021-03-04 13:02:03", written);

        // An offset is worked into the result and then dropped: 22:02:03+09:00 gives 13:02:03 of
        // no stated kind. The slashed form is month first, even under fi-FI.
        foreach (var text in (string[])[written, "2021-03-04T13:02:03Z", "2021-03-04T22:02:03+09:00", "03/04/2021 1:02:03 PM"])
        {
            var read = StoredDateTime.Read(text);
            Assert.Equal((time, DateTimeKind.Unspecified), (read, read.Kind));
        }

        // Taken as UTC, and told in the zone of the machine.
        foreach (var text in (string[])["2021/3/4 1:02:03 p.m.", "2021-3-4 1.2.3 p. m.", "2021-03-04-13-02-03"])
        {
            var read = StoredDateTime.Read(text);
            Assert.Equal((time, DateTimeKind.Local), (read.ToUniversalTime(), read.Kind));
        }
    }

    [Theory]
    [InlineData("en-US")]
    [InlineData("fi-FI")]
    public void Dots_between_the_parts_of_a_time_are_read(string culture)
    {
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        Assert.Equal(new DateTime(2021, 3, 4, 13, 2, 3), StoredDateTime.Read(" 2021-03-04 13.02.03"));
    }

    /// <summary>
    /// Twelve is the exception when p.m. adds 12 hours: 1 p.m. is 13, but 12 p.m. must not become
    /// 24.
    /// </summary>
    [Theory]
    [InlineData("2021/3/4 12:02:03 p.m.", 12)]
    [InlineData("2021/3/4 1:02:03 a.m.", 1)]
    public void Noon_stays_noon(string text, int hour) => Assert.Equal(hour, StoredDateTime.Read(text).ToUniversalTime().Hour);

    [Theory]
    [InlineData("garbage")]
    [InlineData("2021/13/4 1:02:03 p.m.")]
    [InlineData("2021/3/4 x:02:03 p.m.")]
    public void What_is_no_time_is_named(string text)
        => Assert.Equal($"Date Time format exception. DateTimeFormat[{text}] invalid", Assert.Throws<FormatException>(() => StoredDateTime.Read(text)).Message);
}
