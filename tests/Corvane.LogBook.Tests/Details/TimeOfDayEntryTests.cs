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
        var entry = TimeOfDayEntry.Begin(TimeSpan.Parse(time));
        Assert.Equal(shown, $"{entry.Hours:00}:{entry.Minutes:00} {entry.Form}");
        entry.SetForm(Full);
        Assert.Equal(time, $"{entry.Hours:00}:{entry.Minutes:00}");
        Assert.Equal(TimeSpan.Parse(time), entry.Confirm());
        Assert.Equal(Full, TimeOfDayEntry.Begin(default).Form);
    }

    [Theory]
    [InlineData(Am, "15", 12)]
    [InlineData(Am, "0", 1)]
    [InlineData(Full, "24", 23)]
    [InlineData(Full, "noon", 9)]
    public void Typed_hours_stay_on_the_clock(TimeOfDayEntry.ClockForm form, string typed, int hours)
    {
        var entry = new TimeOfDayEntry(new(9, 0, 0), form);
        entry.TypeHours(typed);
        Assert.Equal(hours, entry.Hours);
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
