using static Corvane.Foundation.TrackableWindows;

namespace Corvane.LogBook.Usage;

/// <summary>Measures how long the screens are in view, summed up in a few categories.</summary>
internal sealed class FBAPIScreenViewTracker
{
    public const string MobileScreenViewEvent = "mobileScreenCat";

    private const string OtherScreens = "DS_Other";

    /// <summary>The categories in the order in which they are sent. The last one is for all other screens.</summary>
    private static readonly (string Category, TrackableWindows[] Screens)[] Categories =
    [
        ("DS_Connect", [ConnectPanel]),
        ("DS_DiveDetails", [EnvironmentPanel, GasPanel, GearPanel, ProblemsPanel, SummaryPanel, ComputerPanel, DiveDetailsTop]),
        ("DS_DiveList", [DiveList]),
        ("DS_FullScreenInteractable", [GraphPanel, LocationPanel]),
        ("DS_Profile", [CreateAccount, KnownAccounts, ManageAccounts, Profile, SignIn]),
        (OtherScreens, []),
    ];

    private readonly Dictionary<string, TimeSpan> _times = [];
    private TrackableWindows _current;
    private long _start;

    /// <summary>The time spent on all screens that have been left since the last fetch.</summary>
    public TimeSpan Total { get; private set; }

    public void UpdateScreenViewData(TrackableWindows screen)
    {
        if (screen == _current) return;
        CloseCurrent();
        _current = screen;
    }

    /// <summary>The seconds of each category that was in view. The present screen is counted anew from now on.</summary>
    public IReadOnlyList<FirebaseAnalyticsEvent> FetchAndClearScreenTimes(string sessionID)
    {
        CloseCurrent();
        FirebaseAnalyticsEvent[] events = [.. from category in Categories
            let time = _times.GetValueOrDefault(category.Category)
            where time > TimeSpan.Zero
            select new FirebaseAnalyticsEvent(category.Category, new() { [FirebaseAnalyticsAPI.SessionID] = sessionID, [MobileScreenViewEvent] = time.TotalSeconds })];
        _times.Clear();
        Total = TimeSpan.Zero;
        return events;
    }

    private void CloseCurrent()
    {
        if (_current != NotSpecified)
        {
            var time = MachinePorts.Clock.GetElapsedTime(_start);
            var category = Categories.FirstOrDefault(category => category.Screens.Contains(_current)).Category ?? OtherScreens;
            _times[category] = _times.GetValueOrDefault(category) + time;
            Total += time;
        }

        _start = MachinePorts.Clock.GetTimestamp();
    }
}
