using Corvane.LogBook.Details;
using Corvane.TestKit;
using static Corvane.LogBook.Details.TimeOfDayEntry.ClockForm;

namespace Corvane.LogBook.Tests.Details;

public class TimeOfDayEntryTests
{
    [Theory]
    [InlineData("18:45", "06:45 Pm")]
    [InlineData("00:30", "12:30 Am")]
    [InlineData("12:10", "12:10 Pm")]
    [InlineData("11:59", "11:59 Am")]
    public void A_time_keeps_its_meaning_on_either_clock(string time, string shown)
    {
        using var settings = new FreshSettings();
        Settings.SetTimeFormat((int)SettingDefinitions.TimeUnits.AMPM);
        var entry = TimeOfDayEntry.Begin(TimeSpan.Parse(time));
        Assert.Equal(shown, $"{entry.Hours:00}:{entry.Minutes:00} {entry.Form}");
        entry.SetForm(Full);
        Assert.Equal(time, $"{entry.Hours:00}:{entry.Minutes:00}");

        // The next entry begins with the diver's clock, whichever this one ended with.
        Assert.NotEqual(Full, TimeOfDayEntry.Begin(entry.Time).Form);
        Settings.SetTimeFormat((int)SettingDefinitions.TimeUnits.HRS24);
        Assert.Equal(Full, TimeOfDayEntry.Begin(entry.Time).Form);
    }

    /// <summary>Into a time in the morning or in the afternoon.</summary>
    [Theory]
    [InlineData(Am, "16", "16:45")]
    [InlineData(Pm, "14", "14:45")]
    [InlineData(Pm, "0", "00:45")]
    [InlineData(Pm, "3", "15:45")]
    [InlineData(Am, "12", "00:45")]
    [InlineData(Full, "24", "23:45")]
    [InlineData(Am, "noon", "09:45")]
    [InlineData(Am, "1630", "16:30")]
    [InlineData(Full, "830", "08:30")]
    [InlineData(Am, " 16:30", "16:30")]
    [InlineData(Am, "۱۶:۳۰", "16:30")]
    public void Typed_hours_mean_what_they_say(TimeOfDayEntry.ClockForm form, string typed, string time)
    {
        var entry = new TimeOfDayEntry(new(9, 45, 0), form);
        entry.Type(typed, "45");
        Assert.Equal(TimeSpan.Parse(time), entry.Time);
    }

    [Fact]
    public void Steps_go_round()
    {
        var twelve = new TimeOfDayEntry(new(12, 59, 0), Pm);
        twelve.StepHours(1);
        twelve.StepMinutes(1);
        Assert.Equal((1, 0), (twelve.Hours, twelve.Minutes));
        twelve.StepHours(-1);
        twelve.StepMinutes(-5);
        Assert.Equal((12, 59), (twelve.Hours, twelve.Minutes));

        var full = new TimeOfDayEntry(default, Full);
        full.StepHours(-1);
        Assert.Equal(23, full.Hours);
    }
}
