/*
 * Drives the check for a successor of the application on a simulated clock, with scripted dialogs
 * and a scripted server answer. Check pumps the loop until one call has ended and then advances a
 * second; Wait lets minutes pass and checks again. The tests swap _answer between checks and
 * compare the requests counted in _requests with the alerts shown.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class NewAppSupportTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly ScriptedPorts _diver = new();
    private StatusContainerResponse? _answer = new() { status = true, url = "https://store.example/dive", promptInterval = 1440, serverCheckFrequencyMin = 60, enableExport = true };
    private int _requests;

    public void Dispose()
    {
        _diver.Dispose();
        _settings.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void The_diver_is_told_of_the_successor_and_taken_to_the_store()
    {
        // Queued before the check, because the dialog takes its answer from this queue as soon as
        // it is shown.
        _diver.Answers.Enqueue(AlertAnswer.Affirmed);
        Check();
        var reminder = Assert.Single(_diver.Alerts);
        Assert.Equal(("There is a new Corvane", "Dive Corvane"), (LocalizeHelper.Get(reminder.Title), reminder.Affirmative));
        Assert.Equal(["https://store.example/dive"], _diver.Addresses);
        Assert.True(NewAppSupport.EnableExport);
    }

    [Fact]
    public void The_server_says_how_often_it_is_asked_and_how_often_the_diver_is_reminded()
    {
        for (var minute = 0; minute <= 2880; minute += 30)
        {
            Check();
            // Check has already advanced one second, so each round lasts exactly 30 minutes.
            _loop.Advance(TimeSpan.FromMinutes(30) - TimeSpan.FromSeconds(1));
        }

        // Asked every 60 minutes from 0 to 2880, that is 2880 / 60 + 1 = 49 requests; reminded at
        // 0, 1440 and 2880.
        Assert.Equal((49, 3), (_requests, _diver.Alerts.Count));
    }

    [Fact]
    public void A_reminder_goes_by_the_interval_that_was_known_before_the_answer()
    {
        Check();
        _answer = _answer! with { promptInterval = 1 };
        // This check receives the interval of 1 but still goes by 1440, so the second alert comes
        // an hour later.
        Wait(60);
        Assert.Single(_diver.Alerts);
        Wait(60);
        Assert.Equal(2, _diver.Alerts.Count);
    }

    [Fact]
    public void A_failed_request_waits_too_and_keeps_what_was_known()
    {
        Check();
        _answer = null;
        Wait(60);
        // Only 59 minutes after the failed request, so no third one is made yet.
        Wait(59);
        Assert.Equal((2, true), (_requests, NewAppSupport.EnableExport));
        Wait(1);
        Assert.Equal(3, _requests);
    }

    [Fact]
    public void Without_a_cloud_nothing_is_stored()
    {
        _ = NewAppSupport.CheckForNewApp(null);
        Assert.False(Preferences.Has("LastServerStatus2Check"));
    }

    private void Wait(int minutes)
    {
        _loop.Advance(TimeSpan.FromMinutes(minutes));
        Check();
    }

    private void Check()
    {
        _loop.PumpUntil(NewAppSupport.CheckForNewApp(() =>
        {
            _requests++;
            return Task.FromResult(_answer);
        }));
        // Dialogs that nobody asked for take their turn.
        _loop.Advance(TimeSpan.FromSeconds(1));
    }
}
